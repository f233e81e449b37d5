const TICK = 1000;

/** A timeout that pauses while the computer sleeps. It counts the ticks of a timer, which pauses then. */
export class AwakeTimeout {
  #timer: NodeJS.Timeout | undefined;
  #ticks = 0;

  constructor(
    /** In milliseconds. */
    private readonly duration: number,
    private readonly onTimeout: () => void,
  ) {
    this.restart();
  }

  /** Starts the timeout from the beginning, also if it has fired or was ended. */
  restart(): void {
    this.#ticks = 0;
    this.#timer ??= setInterval(() => this.#countTick(), TICK);
  }

  end(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #countTick(): void {
    this.#ticks++;
    if (this.#ticks * TICK < this.duration) return;
    this.end();
    this.onTimeout();
  }
}
