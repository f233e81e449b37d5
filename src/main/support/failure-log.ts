import { log } from './log.ts';

/** Logs only the first of several failures of a kind, until `noteSuccess` is called for this kind. */
export class FailureLog {
  readonly #loggedKinds = new Set<string>();

  logOnce(kind: string, ...line: unknown[]): void {
    if (!this.#loggedKinds.has(kind)) log.error(...line);
    this.#loggedKinds.add(kind);
  }

  /** Call when something has worked. Its next failure is then logged again. */
  noteSuccess(kind: string): void {
    this.#loggedKinds.delete(kind);
  }
}
