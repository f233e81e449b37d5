import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { app } from 'electron';
import type { UpgradeStatus } from '#common/messages.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { trackLibraryWork } from '../../support/before-quit.ts';
import { log } from '../../support/log.ts';
import { prepareNativeCalls } from '../../support/native-library.ts';
import { awaitLibrary, hangingLibraries } from './hanging-libraries.ts';
import type { ReportStatus } from './firmware-updates.ts';

interface Payload {
  ret?: unknown;
  /** The state of the controller's keys and sticks. */
  gamepadState?: Iterable<number>;
}

/** An update by one of the scripts that lie with the firmware. */
export interface Job {
  /** File names of the script and of the native library that it calls. */
  script: string;
  library: string;
  /** Further data that the script gets when it starts. */
  data?: object;
  /** For scripts that start at a message. It is sent when the library had time to find the controllers. */
  order?: object | undefined;
  /** Carries out an action that the script asks for. */
  act?(action: string, payload: Payload): unknown;
}

/** A script posts its status, or asks for an action. */
type Message = UpgradeStatus | { action: string; payload?: Payload };

/** In milliseconds. */
const ORDER_DELAY = 1000;
const CLEANUP_TIME = 5000;
const TERMINATION_TIMEOUT_AFTER_ABORT = 1000;

/** Threads of the scripts that take orders, by script: the next order goes to the same thread. */
const threads = new Map<string, Worker>();

/** The action that reports a success. The script has then finished with its library, too. */
const SUCCESS = 'UpgradeSuccess';
const failure = (messags: string, ret = -99): UpgradeStatus => ({ ret, progress: 0, messags });

/** The status in a message. Some scripts report their end as an action; undefined for all other actions. */
function statusIn(message: Message): UpgradeStatus | undefined {
  if (!('action' in message)) return message;
  if (message.action === SUCCESS) return { ret: 1, progress: 100 };
  const ret = Number(message.payload?.ret);
  return message.action === 'UDiskUpgradeError' ? failure(message.action, ret < 0 ? ret : -1) : undefined;
}

function startThread({ script, library, data, order }: Job): Worker {
  const appDir = dirname(app.getAppPath());
  const workerData = { ...data, dllPath: getDfuPath(library), env: 'production', appDir };
  const worker = new Worker(getDfuPath(script), { workerData });
  // Also ends a thread whose success comes late. Otherwise, the next update would take that success for its own.
  worker.on('message', (message: Message) => {
    if (!('action' in message) || message.action !== SUCCESS) return;
    threads.delete(script);
    void worker.terminate();
  });
  worker.on('messageerror', (error) => log.error('worker messageerror:', error));
  worker.on('error', (error) => log.error('worker error:', error));
  if (order) threads.set(script, worker);
  worker.on('exit', () => {
    if (threads.get(script) === worker) threads.delete(script);
  });
  void trackLibraryWork(new Promise((resolve) => worker.on('exit', resolve)));
  return worker;
}

/** Passes on what the script reports, until its thread exits, 5 s after its end, or until the signal is aborted. */
async function followScript(
  worker: Worker,
  { act }: Job,
  report: ReportStatus,
  signal: AbortSignal,
): Promise<void> {
  let end!: () => void;
  const ended = new Promise<void>((resolve) => (end = resolve));
  const onMessage = (message: Message): void => {
    const status = statusIn(message);
    if (!status) return void ('action' in message && act?.(message.action, message.payload ?? {}));
    log.info('Worker:', status);
    report(status);
    if (status.ret < 0 || status.progress >= 100) setTimeout(end, CLEANUP_TIME);
  };
  const onError = (): void => report(failure('worker error'));
  worker.on('message', onMessage).on('error', onError).on('exit', end);
  signal.addEventListener('abort', end);
  await ended;
  worker.off('message', onMessage).off('error', onError).off('exit', end);
  if (signal.aborted) report(failure('given up'));
}

/**
 * Has a script flash a controller, in a thread of its own. Aborting the signal gives the script up. A script that
 * takes orders keeps its thread after a failure, as its library may still call it, until it reports a success.
 */
export async function runWorker(job: Job, report: ReportStatus, signal: AbortSignal): Promise<void> {
  const { script, library, order } = job;
  if (hangingLibraries.has(library)) return report(failure('the library hangs'));
  await prepareNativeCalls();
  const worker = threads.get(script) ?? startThread(job);
  const { eventLoopUtilization } = worker.performance;
  let usageAtOrder = eventLoopUtilization();
  worker.ref();
  if (order)
    setTimeout(() => {
      usageAtOrder = eventLoopUtilization();
      worker.postMessage(order);
    }, ORDER_DELAY);
  await followScript(worker, job, report, signal);
  // A thread that was never idle since the order has not received it, and would carry it out unexpectedly later.
  const hasUnreadOrder = signal.aborted && !eventLoopUtilization(usageAtOrder).idle;
  // The thread stays, but doesn't keep the program from ending.
  if (order && !hasUnreadOrder) return worker.unref();
  // A thread can't end while its library hangs. That can be for good, if its controller was unplugged.
  const timeout = signal.aborted ? TERMINATION_TIMEOUT_AFTER_ABORT : CLEANUP_TIME;
  await awaitLibrary(library, worker.terminate(), timeout);
}
