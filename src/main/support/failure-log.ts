import { log } from './log.ts';

/** Logs failures that can occur many times in a row. Each kind is logged once, and again only after `end`. */
export class FailureLog {
  readonly #loggedKinds = new Set<string>();

  tell(kind: string, ...line: unknown[]): void {
    if (!this.#loggedKinds.has(kind)) log.error(...line);
    this.#loggedKinds.add(kind);
  }

  /** Call when this kind of failure is over. */
  end(kind: string): void {
    this.#loggedKinds.delete(kind);
  }
}
