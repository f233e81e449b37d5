import { once } from 'node:events';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { sleep } from '#common/times.ts';
import { mainEventBus } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { Patience } from '../../support/patience.ts';
import { Turns } from '../../support/turns.ts';
import { commanderProxy } from '../live-drivers.ts';
import { updateLedger } from './update-ledger.ts';

type Started = PayloadOf<'UpgradeStartedNotice'>;
export type Tell = (status: UpgradeStatus) => void;
/**
 * The last status that it tells is a failure or a progress of 100. It may then still clear up. The signal says that
 * nobody waits for it any more.
 */
type Bring = (tell: Tell, signal: AbortSignal) => Promise<void>;

/** In milliseconds. */
const BETWEEN_LOOKS = 500;
const LONGEST_SAVE = 2000;
const LONGEST_SILENCE = 60_000;
const CLEARING_UP = 5000;
const DONE = 0;
/** Whatever brought the firmware broke off without a word. */
const BROKEN = -99;

/** A controller restarts for its update, and would forget what it has not taken or kept. */
export const finishEdits = (deviceId: string): Promise<unknown> =>
  Promise.race([commanderProxy.get(deviceId)?.finish?.(), sleep(LONGEST_SAVE)]);

/** Updates follow one another: their libraries hold one firmware at a time, and the page shows one update. */
class FirmwareUpdates {
  readonly #turns = new Turns();
  #running: Started | undefined;
  #end: Promise<void> | undefined;
  /** The program must end, and nobody gets firmware any more. */
  isOver = false;

  /** Its controller must keep its power and its cable, and this program must stay. */
  get isRunning(): boolean {
    return !this.isOver && updateLedger.isRunning;
  }

  /** For a page that was loaded in the middle of an update. */
  tellAgain(): void {
    if (this.#running) mainEventBus.emit('UDiskUpgradeStarted', this.#running);
  }

  /** For a program that must end: none is under way any more when this resolves, and none begins. */
  finish = (): Promise<void> => (this.#end ??= this.#finish());

  async #finish(): Promise<void> {
    while (this.isRunning) await sleep(BETWEEN_LOOKS);
    await new Promise<void>((resolve) => {
      void this.inTurn(() => {
        this.isOver = true;
        resolve();
        return new Promise(() => undefined);
      });
    });
  }

  /** Until the step has ended, nothing else touches the libraries. */
  inTurn = <Result>(step: () => Promise<Result>): Promise<Result> => this.#turns.take(step);

  /** Has a controller that was asked for it take firmware as it is, when its turn comes. */
  async start(deviceId: string, firmware: Started, bring: Bring): Promise<void> {
    const update = updateLedger.asked(deviceId);
    await finishEdits(deviceId);
    if (!updateLedger.take(update, 'queued')) return;
    await this.inTurn(async () => {
      if (updateLedger.take(update, 'begun')) await this.run(firmware, bring);
    });
  }

  /** For an update that has begun in its turn: tells the page of it, up to its one end. */
  async run(firmware: Started, bring: Bring): Promise<void> {
    const finish = (ret: number): void => {
      if (this.#running !== firmware) return;
      this.#running = undefined;
      log.info('UDiskUpgradeFinished', ret);
      updateLedger.end(ret >= DONE);
      mainEventBus.emit('UDiskUpgradeFinished', { ret, success: ret >= DONE });
    };
    const silence = new AbortController();
    const patience = new Patience(LONGEST_SILENCE, () => silence.abort());
    log.info('UDiskUpgradeStarted', firmware);
    appStore.dispatch('setIsManualUpdating', updateLedger.isFollowed);
    this.#running = firmware;
    this.tellAgain();
    const brought = bring((status) => {
      patience.renew();
      if (status.ret < 0) finish(status.ret);
      else if (status.progress >= 100) finish(DONE);
      else if (this.#running === firmware) mainEventBus.emit('UDiskUpgradeProgressChange', status);
    }, silence.signal).catch((error) => log.error('firmware update failed', error));
    const givenUp = once(silence.signal, 'abort').then(() => {
      finish(BROKEN);
      return sleep(CLEARING_UP);
    });
    await Promise.race([brought, givenUp]);
    patience.end();
    finish(BROKEN);
    updateLedger.renew();
  }
}

export const firmwareUpdates = new FirmwareUpdates();
