import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { app } from 'electron';
import type { UpgradeStatus } from '#common/messages.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { noteInLibrary } from '../../support/before-quit.ts';
import { log } from '../../support/log.ts';
import { prepareNativeCalls } from '../../support/native-library.ts';
import { awaitLibrary, hangingLibraries } from './hanging-libraries.ts';
import type { Tell } from './firmware-updates.ts';

interface Payload {
  ret?: unknown;
  /** What the controller's keys and sticks do. */
  gamepadState?: Iterable<number>;
}

export interface Job {
  /** The script and its library lie with the firmware. */
  script: string;
  library: string;
  /** What the script gets besides at its start. */
  data?: object;
  /** Posted to it when its library has had the time to find the controllers. */
  order?: object | undefined;
  /** Does what the script wishes. */
  act?(action: string, payload: Payload): unknown;
}

/** How the update goes on, or a wish. */
type Message = UpgradeStatus | { action: string; payload?: Payload };

/** In milliseconds. */
const BEFORE_ORDER = 1000;
const CLEARING_UP = 5000;
const AFTER_GIVING_UP = 1000;

/** Scripts that take orders, by their names: the next one goes to the same thread. */
const threads = new Map<string, Worker>();

/** A script is done with its library, too. */
const SUCCESS = 'UpgradeSuccess';
const failure = (messags: string, ret = -99): UpgradeStatus => ({ ret, progress: 0, messags });

/** Some scripts tell their end as a wish. */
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
  // Heard at any time: what nobody took would be taken for the next update's.
  worker.on('message', (message: Message) => {
    if (!('action' in message) || message.action !== SUCCESS) return;
    threads.delete(script);
    void worker.terminate();
  });
  worker.on('messageerror', (error) => log.error('worker messageerror:', error));
  worker.on('error', (error) => log.error('worker error:', error));
  if (order) threads.set(script, worker);
  worker.on('exit', () => void (threads.get(script) === worker && threads.delete(script)));
  void noteInLibrary(new Promise((end) => worker.on('exit', end)));
  return worker;
}

/** Until the script has ended, has had the time to clear up, or is given up. */
async function follow(worker: Worker, { act }: Job, tell: Tell, signal: AbortSignal): Promise<void> {
  let end!: () => void;
  const isOver = new Promise<void>((resolve) => (end = resolve));
  const hear = (message: Message): void => {
    const status = statusIn(message);
    if (!status) return void ('action' in message && act?.(message.action, message.payload ?? {}));
    log.info('Worker:', status);
    tell(status);
    if (status.ret < 0 || status.progress >= 100) setTimeout(end, CLEARING_UP);
  };
  const stumble = (): void => tell(failure('worker error'));
  worker.on('message', hear).on('error', stumble).on('exit', end);
  signal.addEventListener('abort', end);
  await isOver;
  worker.off('message', hear).off('error', stumble).off('exit', end);
  if (signal.aborted) tell(failure('given up'));
}

/**
 * Has a script bring firmware, beside the main loop. The library may still call one that takes orders after a failure,
 * so its thread stays until it says that it is done. The signal gives it up.
 */
export async function runWorker(job: Job, tell: Tell, signal: AbortSignal): Promise<void> {
  const { script, library, order } = job;
  if (hangingLibraries.has(library)) return tell(failure('the library hangs'));
  await prepareNativeCalls();
  const worker = threads.get(script) ?? startThread(job);
  const { eventLoopUtilization: usage } = worker.performance;
  let before = usage();
  worker.ref();
  if (order)
    setTimeout(() => {
      before = usage();
      worker.postMessage(order);
    }, BEFORE_ORDER);
  await follow(worker, job, tell, signal);
  // Without any rest since, it has not heard the order, and would carry that out when nobody expects it.
  const isDeaf = signal.aborted && !usage(before).idle;
  // The program can end without it.
  if (order && !isDeaf) worker.unref();
  // A thread doesn't end within its library, which may hang, for good when its controller was pulled out.
  else await awaitLibrary(library, worker.terminate(), signal.aborted ? AFTER_GIVING_UP : CLEARING_UP);
}
