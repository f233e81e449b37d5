import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import { BroadcastChannel, parentPort, threadId, workerData } from 'node:worker_threads';

/** Between the scripts and the bench's own side, which knows the controllers. */
export const CHANNEL = 'velkora-bench-firmware';

/** What a script asks for: this file for the controller that is a drive, or that has this id. */
export interface Job {
  thread: number;
  file: string;
  drive?: string;
  deviceId?: string;
}

/** What becomes of it. */
export interface Turn {
  thread: number;
  status?: { ret: number; progress: number };
  ending?: string;
}

/** Nothing ends a thread before this, as if it was in a library. */
const stick = (): unknown => spawnSync(process.execPath, ['-e', 'setTimeout(() => {}, 120_000)']);

/** As the real ones, a script works only with the library that it was made for. */
export function bring(library: string, file: string, target: Pick<Job, 'drive' | 'deviceId'>): void {
  const { dllPath, env, appDir } = workerData as Record<'dllPath' | 'env' | 'appDir', string>;
  if (basename(dllPath) !== library || env !== 'production' || !existsSync(appDir))
    throw new Error(`Wrong start data: ${JSON.stringify(workerData)}`);
  if (!existsSync(file)) throw new Error(`There is no ${file}`);
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }) => {
    const { thread, status, ending } = data as Turn;
    if (thread !== threadId) return;
    if (ending === 'dies') process.exit(1);
    if (ending === 'sticks') return void stick();
    parentPort!.postMessage({ ...status, messags: '' });
    if (status && (status.ret < 0 || status.progress === 100)) channel.close();
  };
  channel.postMessage({ thread: threadId, file, ...target } satisfies Job);
}
