/** In milliseconds, as are the others. */
const TICK = 100;
const SILENCE = 300;
/** One that tells only what changes may just have been left alone. */
const LONG_REST = 60_000;

interface Follower {
  /** Nobody knows any more how it is held. */
  onSilence(): void;
  /** Meanwhile it can have been changed, and nobody has heard of it. */
  onReturn(): void;
}

/** Notices when a controller falls asleep, or is too far away, while its receiver stays. */
export class Presence {
  #silence = 0;
  #last: Uint8Array | undefined;
  #isSteady = false;
  #clock: NodeJS.Timeout | undefined;

  constructor(private readonly follower: Follower) {}

  /** It has stopped telling the same again and again. */
  get isSilent(): boolean {
    return this.#isSteady && this.#isAway;
  }

  get #isAway(): boolean {
    return this.#silence >= (this.#isSteady ? SILENCE : LONG_REST);
  }

  /** Call with each report, of which there may be 8000 a second. */
  hear(report: Uint8Array): void {
    const wasAway = this.#isAway;
    this.#silence = 0;
    this.#isSteady ||= !!this.#last && !Buffer.compare(this.#last, report);
    this.#last = report;
    this.#clock ??= setInterval(() => this.#tick(), TICK);
    if (wasAway) this.follower.onReturn();
  }

  end(): void {
    clearInterval(this.#clock);
  }

  /** Counted, as a program that was busy hears what has come meanwhile before the next one. */
  #tick(): void {
    this.#silence += TICK;
    if (!this.#isAway) return;
    clearInterval(this.#clock);
    this.#clock = undefined;
    if (this.#isSteady) this.follower.onSilence();
  }
}
