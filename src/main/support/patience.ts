/** In milliseconds. However long the computer sleeps, only one step passes meanwhile. */
const STEP = 1000;

/** A timeout that counts only the time in which the computer is awake. */
export class Patience {
  #timer: NodeJS.Timeout | undefined;
  #steps = 0;

  constructor(
    private readonly duration: number,
    private readonly runOut: () => void,
  ) {
    this.renew();
  }

  /** Begins anew, also after its end. */
  renew(): void {
    this.#steps = 0;
    this.#timer ??= setInterval(() => this.#pass(), STEP);
  }

  end(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #pass(): void {
    if (++this.#steps * STEP < this.duration) return;
    this.end();
    this.runOut();
  }
}
