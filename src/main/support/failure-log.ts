import { log } from './log.ts';

/** What fails again and again fills no log: each kind of failure is told once, until it is over. */
export class FailureLog {
  readonly #known = new Set<string>();

  tell(kind: string, ...line: unknown[]): void {
    if (!this.#known.has(kind)) log.error(...line);
    this.#known.add(kind);
  }

  end(kind: string): void {
    this.#known.delete(kind);
  }
}
