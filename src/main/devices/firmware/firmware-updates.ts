import { once } from 'node:events';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter, mainEventBus } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { Turns } from '../../support/turns.ts';
import { deviceUpdates, LONGEST_START } from './device-updates.ts';

type Started = PayloadOf<'UpgradeStartedNotice'>;
export type Tell = (status: UpgradeStatus) => void;
/** The last status that it tells is a failure or a progress of 100. It may then still clear up. */
type Bring = (tell: Tell) => Promise<void>;

/** In milliseconds. */
const BETWEEN_LOOKS = 500;
const DONE = 0;
/** Whatever brought the firmware broke off without a word. */
const BROKEN = -99;

/** Updates follow one another: their libraries hold one firmware at a time, and the page shows one update. */
class FirmwareUpdates {
  readonly #turns = new Turns();
  /** Their updates begin, wait or run. */
  readonly #served = new Set<string>();
  /** Those that are to take firmware as they are, and have not had their turn. */
  readonly #waiting = new Map<string, AbortController>();
  #isRunning = false;
  #expectedUntil = 0;
  #isOver = false;

  constructor() {
    deviceEventEmitter.on('deviceRemoved', (deviceId) => {
      if (!this.#waiting.has(deviceId)) return;
      this.#waiting.get(deviceId)!.abort();
      this.#waiting.delete(deviceId);
      deviceUpdates.giveUp(deviceId);
    });
  }

  /** Its controller must keep its power and its cable, and this program must stay. */
  get isRunning(): boolean {
    return this.#isRunning || performance.now() < this.#expectedUntil;
  }

  /** A controller goes into its update mode, and is of no use until somebody brings it firmware. */
  expect(): void {
    if (!this.#isOver) this.#expectedUntil = performance.now() + LONGEST_START;
  }

  /** For a program that must end: none is under way any more when this resolves, and none begins. */
  async finish(): Promise<void> {
    while (this.isRunning) await sleep(BETWEEN_LOOKS);
    await new Promise<void>((resolve) => {
      void this.inTurn(() => {
        this.#isOver = true;
        this.#expectedUntil = 0;
        resolve();
        return new Promise(() => undefined);
      });
    });
  }

  /** Until the step has ended, nothing else touches the libraries. */
  inTurn = <Result>(step: () => Promise<Result>): Promise<Result> => this.#turns.take(step);

  /** For a step that a controller must not go through twice: who asks again meanwhile gets the same update. */
  async once(deviceId: string, step: () => Promise<unknown>): Promise<void> {
    if (this.#served.has(deviceId)) return log.info('update asked for again', deviceId);
    this.#served.add(deviceId);
    await step().finally(() => this.#served.delete(deviceId));
  }

  /** Runs a controller's update when its turn comes. For one that leaves before, it has to be asked for again. */
  async start(firmware: Started & { deviceIds: string[] }, bring: Bring): Promise<void> {
    const deviceId = firmware.deviceIds[0]!;
    await this.once(deviceId, async () => {
      const waiting = new AbortController();
      this.#waiting.set(deviceId, waiting);
      const turn = this.inTurn(async () => {
        if (waiting.signal.aborted) return;
        this.#waiting.delete(deviceId);
        await this.run(firmware, bring);
      });
      await Promise.race([turn, once(waiting.signal, 'abort')]);
    });
  }

  /** For a step in turn: tells the page of an update, from its begin to its one end. True when it went well. */
  async run(firmware: Started, bring: Bring): Promise<boolean> {
    let result: number | undefined;
    const finish = (ret: number): void => {
      if (result !== undefined) return;
      result = ret;
      this.#isRunning = false;
      log.info('UDiskUpgradeFinished', ret);
      deviceUpdates.end(ret >= DONE);
      mainEventBus.emit('UDiskUpgradeFinished', { ret, success: ret >= DONE });
    };
    log.info('UDiskUpgradeStarted', firmware);
    this.#isRunning = true;
    this.#expectedUntil = 0;
    deviceUpdates.begin(firmware.deviceIds ?? []);
    mainEventBus.emit('UDiskUpgradeStarted', firmware);
    try {
      await bring((status) => {
        if (status.ret < 0) finish(status.ret);
        else if (status.progress >= 100) finish(DONE);
        else if (result === undefined) mainEventBus.emit('UDiskUpgradeProgressChange', status);
      });
    } catch (error) {
      log.error('firmware update failed', error);
    }
    finish(BROKEN);
    deviceUpdates.rest();
    return result! >= DONE;
  }
}

export const firmwareUpdates = new FirmwareUpdates();
