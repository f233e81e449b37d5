/** In milliseconds, as are the others. */
const TICK = 100;
const SILENCE = 300;
const ABSENCE = 2000;
/** For one that tells only what changes, and so may just have been left alone. */
const LONG_REST = 60_000;

interface Follower {
  /** Nobody knows any more how it is held. */
  onSilence(): void;
  /** It was away so long that it can have been changed elsewhere. */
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
    return this.#isSteady && this.#silence >= SILENCE;
  }

  get #longest(): number {
    return this.#isSteady ? ABSENCE : LONG_REST;
  }

  /** Call with each report, of which there may be 8000 a second. */
  hear(report: Uint8Array): void {
    const wasAway = this.#silence >= this.#longest;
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
    if (this.#isSteady && this.#silence === SILENCE) this.follower.onSilence();
    if (this.#silence < this.#longest) return;
    clearInterval(this.#clock);
    this.#clock = undefined;
  }
}
