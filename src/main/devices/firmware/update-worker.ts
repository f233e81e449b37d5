import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { app } from 'electron';
import type { UpgradeStatus } from '#common/messages.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { prepareNativeCalls } from '../../support/native-library.ts';
import type { Tell } from './firmware-updates.ts';

interface Job {
  /** The script and its library lie with the firmware. */
  script: string;
  library: string;
  /** What the script gets besides at its start. */
  data?: object;
  /** Posted to it when its library has had the time to find the controllers. */
  order?: object;
  /** Does what the script wishes. */
  act?(action: string): void;
}

/** How the update goes on, or a wish. */
type Message = UpgradeStatus | { action: string; payload?: { ret?: unknown } };

/** In milliseconds. */
const LONGEST_SILENCE = 60_000;
const BEFORE_ORDER = 1000;
const CLEARING_UP = 5000;

const failure = (ret: number, messags: string): UpgradeStatus => ({ ret, progress: 0, messags });

/** Some scripts tell their end as a wish. */
function statusIn(message: Message): UpgradeStatus | undefined {
  if (!('action' in message)) return message;
  if (message.action === 'UpgradeSuccess') return { ret: 1, progress: 100 };
  const ret = Number(message.payload?.ret);
  return message.action === 'UDiskUpgradeError' ? failure(ret < 0 ? ret : -1, message.action) : undefined;
}

/**
 * Runs a script that brings firmware, beside the main loop, until its thread has gone. The signal says that the
 * controller has.
 */
export async function runWorker(
  { script, library, data, order, act }: Job,
  tell: Tell,
  signal?: AbortSignal,
): Promise<void> {
  await prepareNativeCalls();
  const dllPath = getDfuPath(library);
  const appDir = dirname(app.getAppPath());
  const worker = new Worker(getDfuPath(script), {
    workerData: { ...data, dllPath, env: 'production', appDir },
  });
  let timer: NodeJS.Timeout;
  const endAfter = (delay: number, reason: string): void => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      tell(failure(-99, reason));
      void worker.terminate();
    }, delay);
  };
  const orderTimer = order && setTimeout(() => worker.postMessage(order), BEFORE_ORDER);
  signal?.addEventListener('abort', () => endAfter(0, 'the controller has gone'));
  endAfter(LONGEST_SILENCE, 'no word');

  worker.on('message', (message: Message) => {
    log.info('Worker:', message);
    const status = statusIn(message);
    if (!status) return act?.('action' in message ? message.action : '');
    const isLast = status.ret < 0 || status.progress >= 100;
    endAfter(isLast ? CLEARING_UP : LONGEST_SILENCE, 'no word');
    tell(status);
  });
  worker.on('messageerror', (error) => log.error('worker messageerror:', error));
  worker.on('error', (error) => {
    log.error('worker error:', error);
    tell(failure(-99, 'worker error'));
  });
  await new Promise<void>((resolve) => {
    worker.on('exit', (code) => {
      log.info('worker exit:', code);
      clearTimeout(timer);
      clearTimeout(orderTimer);
      resolve();
    });
  });
}
