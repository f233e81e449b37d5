import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { app } from 'electron';
import type { UpgradeStatus } from '#common/messages.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { trackLibraryWork } from '../../support/before-quit.ts';
import { log } from '../../support/log.ts';
import { prepareNativeCalls } from '../../support/native-library.ts';
import { awaitLibrary, hangingLibraries } from './hanging-libraries.ts';
import { isFinalStatus, type ReportStatus } from './firmware-updates.ts';

interface ActionPayload {
  /** The error code of an update that has failed. */
  ret?: unknown;
  gamepadState?: Iterable<number>;
}

/** What an update script needs to flash a controller. The scripts come with the native libraries. */
export interface Job {
  /** The file names of the script, and of the native library that it calls. */
  script: string;
  library: string;
  /** Further data that the script gets when it starts. */
  data?: object;
  /**
   * The message that makes the script flash the controller. Such a script then waits for further orders. Undefined for
   * scripts that flash the controller as soon as they start.
   */
  order?: object | undefined;
  onAction?(action: string, payload: ActionPayload): unknown;
}

/** What a script sends: its status, or an action that the program should carry out. */
type Message = UpgradeStatus | { action: string; payload?: ActionPayload };

// All these times are in milliseconds.
/** How long a script waits for its order. Meanwhile, its library finds the controllers. */
const ORDER_DELAY = 1000;
/** How long a script can clean up after the end of the update, and how long its thread can then take to end. */
const CLEANUP_TIME = 5000;
/** How long a thread whose update was given up can take to end. */
const TERMINATION_TIMEOUT_AFTER_ABORT = 1000;

/** The threads of scripts that wait for orders, by the script's file name. The next order goes to the same thread. */
const waitingThreads = new Map<string, Worker>();

// The actions by which some scripts report the end of an update. After a success, they no longer use their library.
const SUCCESS_ACTION = 'UpgradeSuccess';
const FAILURE_ACTION = 'UDiskUpgradeError';

const SUCCESS: UpgradeStatus = { ret: 1, progress: 100 };
/** The result of an update if its script reports a failure without an error code. */
const UNKNOWN_ERROR = -1;
/** The result of an update if its script can't report any. */
const NO_RESULT = -99;
// `messags` is the scripts' spelling.
const failure = (messags: string, ret = NO_RESULT): UpgradeStatus => ({ ret, progress: 0, messags });

/** The status that a message reports, be it directly or by an action. Undefined for any other action. */
function statusIn(message: Message): UpgradeStatus | undefined {
  if (!('action' in message)) return message;
  if (message.action === SUCCESS_ACTION) return SUCCESS;
  if (message.action !== FAILURE_ACTION) return undefined;
  const ret = Number(message.payload?.ret);
  const isErrorCode = ret < 0;
  return failure(FAILURE_ACTION, isErrorCode ? ret : UNKNOWN_ERROR);
}

/** Forgets a script's thread that waits for orders. The next order then goes to a new thread. */
function forgetWaitingThread(worker: Worker, script: string): void {
  // The script may already have a newer thread, which stays.
  if (waitingThreads.get(script) === worker) waitingThreads.delete(script);
}

/**
 * Ends the script's thread when it sends `SUCCESS_ACTION`, even if the update was given up before. Otherwise, a late
 * success would count for the next update in this thread.
 */
function endAfterSuccess(worker: Worker, script: string): void {
  worker.on('message', (message: Message) => {
    const isSuccess = 'action' in message && message.action === SUCCESS_ACTION;
    if (!isSuccess) return;
    forgetWaitingThread(worker, script);
    void worker.terminate();
  });
}

/** Starts the script in a new thread. If the script waits for orders, the thread is kept for the next ones. */
function startThread({ script, library, data, order }: Job): Worker {
  const appDir = dirname(app.getAppPath());
  // The scripts read all of these values by these names.
  const workerData = { ...data, dllPath: getDfuPath(library), env: 'production', appDir };
  const worker = new Worker(getDfuPath(script), { workerData });
  endAfterSuccess(worker, script);
  worker.on('messageerror', (error) => log.error('worker messageerror:', error));
  worker.on('error', (error) => log.error('worker error:', error));
  if (order) waitingThreads.set(script, worker);
  worker.on('exit', () => forgetWaitingThread(worker, script));
  // Before it quits, the program has to know whether this thread is still running.
  const exited = new Promise((resolve) => worker.on('exit', resolve));
  void trackLibraryWork(exited);
  return worker;
}

/**
 * Passes on a script's reports, and the actions that it asks for. Resolves when the script has ended the update and had
 * some time to clean up, when its thread exits, or when the signal is aborted.
 */
async function followScript(
  worker: Worker,
  { onAction }: Job,
  report: ReportStatus,
  signal: AbortSignal,
): Promise<void> {
  let stopFollowing!: () => void;
  const stopped = new Promise<void>((resolve) => (stopFollowing = resolve));
  const onMessage = (message: Message): void => {
    const status = statusIn(message);
    if (status) {
      log.info('Worker:', status);
      report(status);
      if (isFinalStatus(status)) setTimeout(stopFollowing, CLEANUP_TIME);
    } else if ('action' in message) onAction?.(message.action, message.payload ?? {});
  };
  const onError = (): void => report(failure('worker error'));
  worker.on('message', onMessage).on('error', onError).on('exit', stopFollowing);
  signal.addEventListener('abort', stopFollowing);
  await stopped;
  // The thread may be kept for the next update, which adds listeners of its own.
  worker.off('message', onMessage).off('error', onError).off('exit', stopFollowing);
  // `report` ignores this failure if the script has already reported the end of the update.
  if (signal.aborted) report(failure('given up'));
}

/**
 * Sends a script its order after a delay, in which its library finds the controllers. Sends nothing if the signal is
 * aborted before. Returns a function that tells whether the thread has read the order, or if none was sent, whether it
 * hasn't hung.
 */
function sendOrder(worker: Worker, order: object, signal: AbortSignal): () => boolean {
  const { eventLoopUtilization } = worker.performance;
  let usageBefore = eventLoopUtilization();
  const timer = setTimeout(() => {
    usageBefore = eventLoopUtilization();
    worker.postMessage(order);
  }, ORDER_DELAY);
  signal.addEventListener('abort', () => clearTimeout(timer));
  // A thread reads all its messages before it becomes idle.
  return () => eventLoopUtilization(usageBefore).idle > 0;
}

/** Ends a thread. While its library hangs, it can't end: if the controller was unplugged, maybe never. */
async function endThread(worker: Worker, library: string, isGivenUp: boolean): Promise<void> {
  const timeout = isGivenUp ? TERMINATION_TIMEOUT_AFTER_ABORT : CLEANUP_TIME;
  await awaitLibrary(library, worker.terminate(), timeout);
}

/** Has a script flash a controller, in a thread of its own. Aborting the signal gives the update up. */
export async function runUpdateScript(job: Job, report: ReportStatus, signal: AbortSignal): Promise<void> {
  const { script, library, order } = job;
  if (hangingLibraries.has(library)) return report(failure('the library hangs'));
  await prepareNativeCalls();
  // This update may have been given up meanwhile, and the next one may have begun.
  if (signal.aborted) return report(failure('given up'));
  const worker = waitingThreads.get(script) ?? startThread(job);
  // During the update, the thread keeps the program from ending.
  worker.ref();
  const hasReadOrder = order && sendOrder(worker, order, signal);
  await followScript(worker, job, report, signal);
  // A thread that reads its order after the update was given up would still flash the controller.
  const mayFlashLater = signal.aborted && !hasReadOrder?.();
  // A thread that takes orders is kept: after a failure, the library may still call its script.
  const isThreadKept = order && !mayFlashLater;
  if (isThreadKept) worker.unref();
  else await endThread(worker, library, signal.aborted);
}
