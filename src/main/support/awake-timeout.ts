/**
 * How often the timeout counts, in milliseconds. When the computer wakes up, the timer fires once, however long it has
 * slept.
 */
const STEP = 1000;

/** A timeout that doesn't count the time in which the computer sleeps. Starts when it's created. */
export class AwakeTimeout {
  #timer: NodeJS.Timeout | undefined;
  #steps = 0;

  constructor(
    /** In milliseconds. */
    private readonly duration: number,
    private readonly onTimeout: () => void,
  ) {
    this.restart();
  }

  /** Starts again from zero. Also works after the timeout has fired or ended. */
  restart(): void {
    this.#steps = 0;
    this.#timer ??= setInterval(() => this.#countStep(), STEP);
  }

  end(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #countStep(): void {
    this.#steps++;
    if (this.#steps * STEP < this.duration) return;
    this.end();
    this.onTimeout();
  }
}
