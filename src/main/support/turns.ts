/** Runs asynchronous tasks one after the other. */
export class Turns {
  #lastTask: Promise<unknown> = Promise.resolve();

  /** Starts the task once all earlier ones have ended, and resolves to its result. */
  take<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#lastTask.then(task);
    // A failed task doesn't keep the next one from starting.
    this.#lastTask = result.catch(() => undefined);
    return result;
  }
}
