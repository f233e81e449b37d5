import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { app } from 'electron';
import type { UpgradeStatus } from '#common/messages.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { prepareNativeCalls } from '../../support/native-library.ts';
import type { Tell } from './firmware-updates.ts';

interface Payload {
  ret?: unknown;
  /** What the controller's keys and sticks do. */
  gamepadState?: Iterable<number>;
}

interface Job {
  /** The script and its library lie with the firmware. */
  script: string;
  library: string;
  /** What the script gets besides at its start. */
  data?: object;
  /** Posted to it when its library has had the time to find the controllers. */
  order?: object;
  /** Does what the script wishes. */
  act?(action: string, payload: Payload): unknown;
}

/** How the update goes on, or a wish. */
type Message = UpgradeStatus | { action: string; payload?: Payload };

/** In milliseconds. */
const LONGEST_SILENCE = 60_000;
const BEFORE_ORDER = 1000;
const CLEARING_UP = 5000;

const failure = (messags: string, ret = -99): UpgradeStatus => ({ ret, progress: 0, messags });

/** Some scripts tell their end as a wish. */
function statusIn(message: Message): UpgradeStatus | undefined {
  if (!('action' in message)) return message;
  if (message.action === 'UpgradeSuccess') return { ret: 1, progress: 100 };
  const ret = Number(message.payload?.ret);
  return message.action === 'UDiskUpgradeError' ? failure(message.action, ret < 0 ? ret : -1) : undefined;
}

/**
 * Runs a script that brings firmware, beside the main loop, until its thread has gone. The signal says that the
 * controller has.
 */
export async function runWorker(job: Job, tell: Tell, signal?: AbortSignal): Promise<void> {
  await prepareNativeCalls();
  const dllPath = getDfuPath(job.library);
  const appDir = dirname(app.getAppPath());
  const workerData = { ...job.data, dllPath, env: 'production', appDir };
  const worker = new Worker(getDfuPath(job.script), { workerData });
  const end = (reason: string): void => {
    tell(failure(reason));
    void worker.terminate();
  };
  const silence = setTimeout(end, LONGEST_SILENCE, 'no word');
  signal?.addEventListener('abort', () => end('the controller has gone'));
  if (job.order) setTimeout(() => worker.postMessage(job.order), BEFORE_ORDER);

  worker.on('message', (message: Message) => {
    const status = statusIn(message);
    if (!status) return 'action' in message && job.act?.(message.action, message.payload ?? {});
    log.info('Worker:', status);
    silence.refresh();
    tell(status);
    if (status.ret < 0 || status.progress >= 100) setTimeout(() => void worker.terminate(), CLEARING_UP);
  });
  worker.on('messageerror', (error) => log.error('worker messageerror:', error));
  worker.on('error', (error) => {
    log.error('worker error:', error);
    tell(failure('worker error'));
  });
  await new Promise((resolve) => worker.on('exit', resolve));
  clearTimeout(silence);
}
