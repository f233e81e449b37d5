// All times in this file are in milliseconds.
const CHECK_INTERVAL = 100;
/** After so long without a report, a controller that normally sends reports all the time counts as away. */
const SILENCE = 300;
/**
 * After so long without a report, a controller that only reports changes counts as away. It also sends nothing while
 * nobody touches it, so this time is longer.
 */
const SILENCE_WITHOUT_CHANGES = 60_000;

interface PresenceHandlers {
  /**
   * Called when the controller stops sending reports, so that nobody knows which keys are held. Not called for
   * controllers that only report changes.
   */
  onSilence(): void;
  /** Called when the controller sends reports again. Its settings may have been changed while it was away. */
  onReturn(): void;
}

/** Notices when a wireless controller falls asleep or gets out of reach, while its receiver stays connected. */
export class Presence {
  /** How long no report has arrived, in milliseconds. */
  #silence = 0;
  #lastReport: Uint8Array | undefined;
  /** True if the controller sends reports all the time, and not only when something changes. */
  #isContinuous = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly handlers: PresenceHandlers) {}

  /** True if a controller that normally sends all the time has stopped. False for those that only report changes. */
  get isSilent(): boolean {
    return this.#isContinuous && this.#isAway;
  }

  /** True if no report has arrived for so long that the controller's settings have to be read again when it returns. */
  get #isAway(): boolean {
    return this.#silence >= (this.#isContinuous ? SILENCE : SILENCE_WITHOUT_CHANGES);
  }

  /** Call with each input report. There can be 8000 a second. The report is kept, so don't reuse its buffer. */
  noteReport(report: Uint8Array): void {
    // `#isAway` depends on `#silence`, so it's read first.
    const wasAway = this.#isAway;
    this.#silence = 0;
    // Two equal reports in a row show that the controller also sends reports while nothing changes.
    if (!this.#isContinuous && this.#lastReport)
      this.#isContinuous = Buffer.compare(this.#lastReport, report) === 0;
    this.#lastReport = report;
    // `#checkSilence` ends the timer when the controller is away, so the next report starts a new one.
    this.#timer ??= setInterval(() => this.#checkSilence(), CHECK_INTERVAL);
    if (wasAway) this.handlers.onReturn();
  }

  end(): void {
    clearInterval(this.#timer);
  }

  /** Counts its calls instead of the time, so that a controller doesn't seem away while the program is busy. */
  #checkSilence(): void {
    this.#silence += CHECK_INTERVAL;
    if (!this.#isAway) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    if (this.#isContinuous) this.handlers.onSilence();
  }
}
