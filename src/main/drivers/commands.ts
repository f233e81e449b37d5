import { sleep } from '#common/times.ts';
import { log } from '../support/log.ts';
import { Turns } from '../support/turns.ts';

/** Between two tries, in milliseconds. Each pause is twice as long as the one before, up to the longest. */
const FIRST_PAUSE = 50;
const LONGEST_PAUSE = 2000;

interface Wish {
  /** Resolves when a newer one has taken its place. */
  readonly replaced: Promise<void>;
  replace(): void;
}

function newWish(): Wish {
  let replace!: () => void;
  const replaced = new Promise<void>((resolve) => (replace = resolve));
  return { replaced, replace };
}

/**
 * What one controller is told besides edits. A command goes again until it is taken, until a newer one of its kind
 * replaces it, or until the controller has left. None overtakes another of its kind.
 */
export class Commands {
  readonly #newest = new Map<string, Wish>();
  readonly #turns = new Map<string, Turns>();
  readonly #unfinished = new Set<Promise<unknown>>();
  #isEnded = false;

  /** For what may arrive twice. `send` gives true once the controller has taken it. False when it never will. */
  tell(kind: string, send: () => Promise<boolean>): Promise<boolean> {
    this.#newest.get(kind)?.replace();
    const wish = newWish();
    this.#newest.set(kind, wish);
    const turns = this.#turns.get(kind) ?? new Turns();
    this.#turns.set(kind, turns);
    const told = turns.take(() => this.#repeat(kind, wish, send));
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

  async #repeat(kind: string, wish: Wish, send: () => Promise<boolean>): Promise<boolean> {
    const isWished = (): boolean => !this.#isEnded && this.#newest.get(kind) === wish;
    for (let pause = FIRST_PAUSE; isWished(); pause = Math.min(2 * pause, LONGEST_PAUSE)) {
      try {
        if (await send()) return true;
      } catch (error) {
        if (isWished()) log.warn('command not sent', kind, error);
      }
      await Promise.race([sleep(pause), wish.replaced]);
    }
    return false;
  }
}
