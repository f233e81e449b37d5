/** Runs asynchronous tasks one after the other, in the order in which they were added. */
export class TaskQueue {
  #lastTask: Promise<unknown> = Promise.resolve();

  run<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#lastTask.then(task);
    // If a task fails, the next one has to start all the same.
    this.#lastTask = result.catch(() => undefined);
    return result;
  }
}
