import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import { BroadcastChannel, parentPort, threadId, workerData } from 'node:worker_threads';

/** The channel between the update scripts and `updates.ts`, which knows the simulated controllers. */
export const CHANNEL = 'velkora-bench-firmware';

/** A script's request to install a file, on the controller that is this drive, or that has this device id. */
export interface Job {
  thread: number;
  file: string;
  drive?: string;
  deviceId?: string;
}

/** A report about a job: its status, or how its script must fail. */
export interface JobReport {
  thread: number;
  status?: { ret: number; progress: number };
  ending?: string;
}

/** Blocks the thread for two minutes. Like a call of a native library, it can't be interrupted. */
const blockThread = (): unknown => spawnSync(process.execPath, ['-e', 'setTimeout(() => {}, 120_000)']);

/**
 * Installs a file, and reports the progress to the program. Like the real scripts, each one only works with its own
 * library.
 */
export function installFirmware(
  library: string,
  file: string,
  target: Pick<Job, 'drive' | 'deviceId'>,
): void {
  const { dllPath, env, appDir } = workerData as Record<'dllPath' | 'env' | 'appDir', string>;
  if (basename(dllPath) !== library || env !== 'production' || !existsSync(appDir))
    throw new Error(`Wrong start data: ${JSON.stringify(workerData)}`);
  if (!existsSync(file)) throw new Error(`There is no ${file}`);
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }) => {
    const { thread, status, ending } = data as JobReport;
    if (thread !== threadId) return;
    if (ending === 'dies') process.exit(1);
    if (ending === 'sticks') return void blockThread();
    parentPort!.postMessage({ ...status, messags: '' });
    if (status && (status.ret < 0 || status.progress === 100)) channel.close();
  };
  channel.postMessage({ thread: threadId, file, ...target } satisfies Job);
}
