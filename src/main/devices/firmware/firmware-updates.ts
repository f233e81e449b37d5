import { once } from 'node:events';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { sleep } from '#common/times.ts';
import { mainEventBus } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { AwakeTimeout } from '../../support/awake-timeout.ts';
import { TaskQueue } from '../../support/task-queue.ts';
import { commanderProxy } from '../live-drivers.ts';
import { updateLedger } from './update-ledger.ts';

/** What the page shows of an update while a controller is being flashed. */
type UpdateNotice = PayloadOf<'UpgradeStartedNotice'>;
export type ReportStatus = (status: UpgradeStatus) => void;
/** True for the status that ends an update: a failure or the success. */
export const isFinalStatus = ({ ret, progress }: UpgradeStatus): boolean => ret < 0 || progress >= 100;
/**
 * Writes the firmware to the controller. Resolves when it has cleaned up, which can be after it has reported the end of
 * the update. The signal is aborted when the update is given up.
 */
type Flash = (report: ReportStatus, signal: AbortSignal) => Promise<void>;

// All these times are in milliseconds.
const POLL_INTERVAL = 500;
const SAVE_TIMEOUT = 2000;
const PROGRESS_TIMEOUT = 60_000;
/** How long an update that was given up can still clean up, before the next one starts. */
const CLEANUP_TIMEOUT = 5000;

// The results of an update. All negative numbers are failures.
const SUCCESS = 0;
const NO_RESULT = -99;

/**
 * Waits until the controller has received its edits, but at most 2 s. Call before a controller restarts for its update,
 * as it then loses what it hasn't received.
 */
export const finishEdits = (deviceId: string): Promise<unknown> =>
  Promise.race([commanderProxy.get(deviceId)?.finish?.(), sleep(SAVE_TIMEOUT)]);

/** Runs one update at a time: the native libraries hold one firmware, and the page shows one update. */
class FirmwareUpdates {
  readonly #turns = new TaskQueue();
  /** What the page shows of the running update. Undefined while no controller is being flashed. */
  #currentNotice: UpdateNotice | undefined;
  #finished: Promise<void> | undefined;
  /** True once all updates have ended and the program is about to end. From then on, no update starts. */
  isShutDown = false;

  /** True while the player must not unplug the controller that is being updated, and this program must not end. */
  get isRunning(): boolean {
    return !this.isShutDown && updateLedger.isRunning;
  }

  /** Tells the page about the running update, if there is one. Call when a page has been loaded. */
  announceRunning(): void {
    if (this.#currentNotice) mainEventBus.emit('UDiskUpgradeStarted', this.#currentNotice);
  }

  /** Call before the program ends. Resolves when all updates have ended. Afterwards, no other one starts. */
  finish = (): Promise<void> => (this.#finished ??= this.#shutDown());

  /** Waits until all updates have ended, and then blocks the queue, so that no other one starts. */
  async #shutDown(): Promise<void> {
    // The queue alone isn't enough: while a controller is still restarting as a drive, its update isn't in the queue.
    while (this.isRunning) await sleep(POLL_INTERVAL);
    await new Promise<void>((resolve) => {
      const blockQueue = (): Promise<never> => {
        this.isShutDown = true;
        resolve();
        // The next task waits for the end of this one, which never comes.
        return new Promise(() => undefined);
      };
      void this.inTurn(blockQueue);
    });
  }

  /** Runs the task when all earlier ones have ended. */
  inTurn = <Result>(task: () => Promise<Result>): Promise<Result> => this.#turns.run(task);

  /**
   * Runs the requested update of a controller when its turn comes, for controllers that are flashed without becoming a
   * drive. Does nothing if no update was requested, or if it has ended by then.
   */
  async start(deviceId: string, notice: UpdateNotice, flash: Flash): Promise<void> {
    const update = updateLedger.findRequested(deviceId);
    await finishEdits(deviceId);
    const isQueued = updateLedger.advance(update, 'queued');
    if (!isQueued) return;
    await this.inTurn(async () => {
      const hasStarted = updateLedger.advance(update, 'started');
      if (hasStarted) await this.run(notice, flash);
    });
  }

  /**
   * Flashes a controller, and keeps the page informed. Gives the update up after a minute without progress. Call in a
   * task of `inTurn`, when the update is in the stage `running`.
   */
  async run(notice: UpdateNotice, flash: Flash): Promise<void> {
    const givingUp = new AbortController();
    const progressTimeout = new AwakeTimeout(PROGRESS_TIMEOUT, () => givingUp.abort());
    let hasEnded = false;
    // Announces the result of the update. Only the first call counts.
    const end = (result: number): void => {
      if (hasEnded) return;
      hasEnded = true;
      this.#announceEnd(result);
    };
    const report: ReportStatus = (status) => {
      progressTimeout.restart();
      if (status.ret < 0) end(status.ret);
      else if (status.progress >= 100) end(SUCCESS);
      else if (!hasEnded) mainEventBus.emit('UDiskUpgradeProgressChange', status);
    };
    this.#announceStart(notice);
    const flashing = flash(report, givingUp.signal).catch((error) =>
      log.error('firmware update failed', error),
    );
    const cleanupTimeout = once(givingUp.signal, 'abort').then(() => {
      end(NO_RESULT);
      return sleep(CLEANUP_TIMEOUT);
    });
    // `flashing` normally ends by itself. After the update was given up, it only gets some time to clean up.
    await Promise.race([flashing, cleanupTimeout]);
    progressTimeout.end();
    // If `flash` hasn't reported a result, the update has failed.
    end(NO_RESULT);
    // The updates that had to wait for this one get their full time again.
    updateLedger.restartTimeouts();
  }

  #announceStart(notice: UpdateNotice): void {
    log.info('UDiskUpgradeStarted', notice);
    appStore.dispatch('setIsManualUpdating', updateLedger.isShownInDialog);
    this.#currentNotice = notice;
    this.announceRunning();
  }

  #announceEnd(result: number): void {
    this.#currentNotice = undefined;
    log.info('UDiskUpgradeFinished', result);
    const isSuccess = result >= SUCCESS;
    updateLedger.finishRunning(isSuccess);
    mainEventBus.emit('UDiskUpgradeFinished', { ret: result, success: isSuccess });
  }
}

export const firmwareUpdates = new FirmwareUpdates();
