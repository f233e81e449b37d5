import { once } from 'node:events';
import type { PayloadOf, UpgradeStatus } from '#common/messages.ts';
import { sleep } from '#common/times.ts';
import { mainEventBus } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { AwakeTimeout } from '../../support/awake-timeout.ts';
import { Turns } from '../../support/turns.ts';
import { commanderProxy } from '../live-drivers.ts';
import { updateLedger } from './update-ledger.ts';

/** What the page shows of the update while it runs. */
type UpdateNotice = PayloadOf<'UpgradeStartedNotice'>;
/** A negative `ret` is a failure, a progress of 100 the success. Either one ends the update. */
export type ReportStatus = (status: UpgradeStatus) => void;
/**
 * Writes the firmware to the controller. May still clean up after it has reported the end. The signal is aborted once
 * nobody waits for it any more.
 */
type Flash = (report: ReportStatus, signal: AbortSignal) => Promise<void>;

/** In milliseconds. */
const POLL_INTERVAL = 500;
const SAVE_TIMEOUT = 2000;
const PROGRESS_TIMEOUT = 60_000;
const CLEANUP_TIMEOUT = 5000;

const SUCCESS = 0;
/** The update ended without reporting its result. */
const NO_RESULT = -99;

/**
 * Waits until the controller has stored its edits, as it restarts for its update and loses the others. At most 2 s.
 */
export const finishEdits = (deviceId: string): Promise<unknown> =>
  Promise.race([commanderProxy.get(deviceId)?.finish?.(), sleep(SAVE_TIMEOUT)]);

/** Runs one update at a time: the native libraries hold one firmware, and the page shows one update. */
class FirmwareUpdates {
  readonly #turns = new Turns();
  /** Belongs to the update that is being flashed. */
  #currentNotice: UpdateNotice | undefined;
  #finished: Promise<void> | undefined;
  /** Set when the program is about to end. No update starts from then on. */
  isOver = false;

  /** True while a controller must keep its power and its cable, and this program must not end. */
  get isRunning(): boolean {
    return !this.isOver && updateLedger.isRunning;
  }

  /** For a page that was loaded in the middle of an update. */
  announceRunning(): void {
    if (this.#currentNotice) mainEventBus.emit('UDiskUpgradeStarted', this.#currentNotice);
  }

  /** Call before the program ends. Resolves when all updates have ended, and lets no other one start. */
  finish = (): Promise<void> => (this.#finished ??= this.#finish());

  async #finish(): Promise<void> {
    while (this.isRunning) await sleep(POLL_INTERVAL);
    await new Promise<void>((resolve) => {
      void this.inTurn(() => {
        this.isOver = true;
        resolve();
        // Never ends, so that nothing else gets its turn.
        return new Promise(() => undefined);
      });
    });
  }

  /** Runs the task once all earlier ones have ended. Until it has ended itself, nothing else uses the libraries. */
  inTurn = <Result>(task: () => Promise<Result>): Promise<Result> => this.#turns.take(task);

  /** For controllers that are flashed without becoming a drive: runs the update that was requested, in its turn. */
  async start(deviceId: string, notice: UpdateNotice, flash: Flash): Promise<void> {
    const update = updateLedger.findRequested(deviceId);
    await finishEdits(deviceId);
    if (!updateLedger.advance(update, 'queued')) return;
    await this.inTurn(async () => {
      if (updateLedger.advance(update, 'started')) await this.run(notice, flash);
    });
  }

  /** Flashes a controller, and keeps the page informed. Call in turn, when the update is marked as running. */
  async run(notice: UpdateNotice, flash: Flash): Promise<void> {
    const finish = (ret: number): void => {
      // Only the first end counts.
      if (this.#currentNotice !== notice) return;
      this.#currentNotice = undefined;
      log.info('UDiskUpgradeFinished', ret);
      updateLedger.finishRunning(ret >= SUCCESS);
      mainEventBus.emit('UDiskUpgradeFinished', { ret, success: ret >= SUCCESS });
    };
    const silence = new AbortController();
    const progressTimeout = new AwakeTimeout(PROGRESS_TIMEOUT, () => silence.abort());
    log.info('UDiskUpgradeStarted', notice);
    appStore.dispatch('setIsManualUpdating', updateLedger.isShownInDialog);
    this.#currentNotice = notice;
    this.announceRunning();
    const report: ReportStatus = (status) => {
      progressTimeout.restart();
      if (status.ret < 0) finish(status.ret);
      else if (status.progress >= 100) finish(SUCCESS);
      else if (this.#currentNotice === notice) mainEventBus.emit('UDiskUpgradeProgressChange', status);
    };
    const flashed = flash(report, silence.signal).catch((error) =>
      log.error('firmware update failed', error),
    );
    const givenUp = once(silence.signal, 'abort').then(() => {
      finish(NO_RESULT);
      return sleep(CLEANUP_TIMEOUT);
    });
    await Promise.race([flashed, givenUp]);
    progressTimeout.end();
    finish(NO_RESULT);
    updateLedger.restartTimeouts();
  }
}

export const firmwareUpdates = new FirmwareUpdates();
