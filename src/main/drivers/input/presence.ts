/** How often the silence is checked, in milliseconds. */
const CHECK_INTERVAL = 100;
/** How long a controller is silent that has stopped sending, in milliseconds. */
const SILENCE = 300;
/** The same for a controller that only sends changes, in milliseconds. Nobody may have touched it for a while. */
const SILENCE_WITHOUT_CHANGES = 60_000;

interface PresenceHandlers {
  /** It's unknown which keys are still held. Not called for controllers that only send changes. */
  onSilence(): void;
  /** The controller sends again. Its settings may have been changed while it was silent. */
  onReturn(): void;
}

/** Notices when a wireless controller falls asleep or gets out of reach, while its receiver stays connected. */
export class Presence {
  /** How long the controller has been silent, in milliseconds. */
  #silence = 0;
  #lastReport: Uint8Array | undefined;
  /** The controller has sent the same report twice in a row, so it sends all the time, not only changes. */
  #isContinuous = false;
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly handlers: PresenceHandlers) {}

  /** True if a controller that sends all the time has stopped. Of any other one, silence means nothing certain. */
  get isSilent(): boolean {
    return this.#isContinuous && this.#isAway;
  }

  get #isAway(): boolean {
    return this.#silence >= (this.#isContinuous ? SILENCE : SILENCE_WITHOUT_CHANGES);
  }

  /** Call with each input report. There can be 8000 a second. */
  noteReport(report: Uint8Array): void {
    const wasAway = this.#isAway;
    this.#silence = 0;
    this.#isContinuous ||= !!this.#lastReport && !Buffer.compare(this.#lastReport, report);
    this.#lastReport = report;
    this.#timer ??= setInterval(() => this.#checkSilence(), CHECK_INTERVAL);
    if (wasAway) this.handlers.onReturn();
  }

  end(): void {
    clearInterval(this.#timer);
  }

  /**
   * Counts intervals instead of comparing times. After the program itself was busy, it receives the waiting reports
   * before the next interval, so the controller doesn't seem silent.
   */
  #checkSilence(): void {
    this.#silence += CHECK_INTERVAL;
    if (!this.#isAway) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    if (this.#isContinuous) this.handlers.onSilence();
  }
}
