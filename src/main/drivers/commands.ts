import { growingPause } from '#common/times.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';

/** In milliseconds. The end of the program waits for a busy controller only as long as that is asked again soon. */
const FIRST_PAUSE = 50;
const LONGEST_PAUSE = 1000;
/** Who has been told so often without a word has heard it: by the last time, it shows whether it was out of reach. */
const ENOUGH = 4;

/** Something that a controller is to do, until something newer takes its place. */
export class Wish {
  isHeld = true;
  /** How often it has been sent. */
  tries = 0;
  #replace!: () => void;
  readonly replaced = new Promise<void>((resolve) => (this.#replace = resolve));

  replace(): void {
    this.isHeld = false;
    this.#replace();
  }
}

/** True once the controller has taken a command, false while it has not. Undefined when it leaves that open. */
export type Answer = boolean | undefined;

/**
 * What one controller is told besides edits. A command goes again until it is taken, until a newer one of its kind
 * replaces it, or until the controller has left. None overtakes another of its kind.
 *
 * A controller may also obey without a word. What can arrive twice then goes some times more, as it may have got lost;
 * what would begin anew does not. One that is silent, asleep perhaps, has heard nothing.
 */
export class Commands {
  readonly #newest = new Map<string, Wish>();
  readonly #turns = new Map<string, Turns>();
  readonly #unfinished = new Set<Promise<unknown>>();
  #isEnded = false;

  constructor(private readonly isSilent = (): boolean => false) {}

  /** False when the controller never will take it. `send` need not go on when the wish is held no more. */
  tell(kind: string, send: (wish: Wish) => Promise<Answer>, beginsAnew = false): Promise<boolean> {
    this.#newest.get(kind)?.replace();
    const wish = new Wish();
    if (this.#isEnded) wish.replace();
    this.#newest.set(kind, wish);
    const turns = this.#turns.get(kind) ?? new Turns();
    this.#turns.set(kind, turns);
    const told = turns.take(() => this.#repeat(kind, wish, send, beginsAnew ? 1 : ENOUGH));
    this.#unfinished.add(told);
    void told.finally(() => this.#unfinished.delete(told));
    return told;
  }

  /** Resolves when nothing is on its way any more. */
  async settled(): Promise<void> {
    while (this.#unfinished.size) await Promise.all(this.#unfinished);
  }

  /** The controller has left. */
  end(): void {
    this.#isEnded = true;
    for (const wish of this.#newest.values()) wish.replace();
  }

  async #repeat(
    kind: string,
    wish: Wish,
    send: (wish: Wish) => Promise<Answer>,
    mostSilences: number,
  ): Promise<boolean> {
    let silences = 0;
    const pause = growingPause(FIRST_PAUSE, LONGEST_PAUSE);
    while (wish.isHeld) {
      wish.tries += 1;
      const canHear = !this.isSilent();
      try {
        if ((await send(wish)) ?? (canHear && ++silences >= mostSilences)) return true;
      } catch (error) {
        if (wish.isHeld && wish.tries === 1) log.warn('command not sent yet', kind, error);
      }
      await Promise.race([pause(), wish.replaced]);
    }
    return false;
  }
}
