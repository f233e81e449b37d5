import { TaskQueue } from '../support/task-queue.ts';

/** One queue for each connection: a reconnected controller has a new `library`, and needn't wait for old tasks. */
const queuesByLibrary = new WeakMap<object, TaskQueue>();

/** Returns the queue for tasks that call the controller several times. The calls of two such tasks never mix. */
export function controllerQueue(library: object): TaskQueue {
  const queue = queuesByLibrary.get(library) ?? new TaskQueue();
  queuesByLibrary.set(library, queue);
  return queue;
}
