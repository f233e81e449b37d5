import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { basename } from 'node:path';
import { BroadcastChannel, parentPort, threadId, workerData } from 'node:worker_threads';

/** Connects the update scripts with `updates.ts`, which knows the simulated controllers. */
export const CHANNEL = 'velkora-bench-firmware';

/** A script's request to install a package on a drive or on a connected controller. */
export interface Job {
  thread: number;
  packagePath: string;
  /** The letter of the drive. */
  drive?: string;
  /** The program's path of the controller. */
  deviceId?: string;
}

/** Tells a script the status of its update, or how the script must end. */
export interface JobReport {
  thread: number;
  /** In per cent. `ret` is negative if the update has failed. */
  status?: { ret: number; progress: number };
  /** "dies" or "sticks": see `endings` in `drives.ts`. */
  ending?: string;
}

/** Blocks this thread for two minutes. Like a library call that hangs, this can't be interrupted. */
const blockThread = (): unknown => spawnSync(process.execPath, ['-e', 'setTimeout(() => {}, 120_000)']);

/** Throws if the program hasn't passed everything to this script that the real one needs, such as its library. */
function checkStartData(libraryName: string): void {
  const { dllPath, env, appDir } = workerData as Record<'dllPath' | 'env' | 'appDir', string>;
  const isDataRight = basename(dllPath) === libraryName && env === 'production' && existsSync(appDir);
  if (!isDataRight) throw new Error(`Wrong start data: ${JSON.stringify(workerData)}`);
}

/**
 * Does what a real update script does: installs a package, and sends the program messages about the progress. The
 * installing itself is simulated by `updates.ts` on the main thread, which reports its status to this script.
 */
export function installFirmware(
  libraryName: string,
  packagePath: string,
  target: Pick<Job, 'drive' | 'deviceId'>,
): void {
  checkStartData(libraryName);
  if (!existsSync(packagePath)) throw new Error(`There is no ${packagePath}`);
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }) => {
    const { thread, status, ending } = data as JobReport;
    const isForOtherScript = thread !== threadId;
    if (isForOtherScript) return;
    // In a worker, this only ends the worker.
    if (ending === 'dies') process.exit(1);
    if (ending === 'sticks') {
      blockThread();
      return;
    }
    // The real scripts misspell the name of this member, too.
    parentPort!.postMessage({ ...status, messags: '' });
    const hasEnded = status !== undefined && (status.ret < 0 || status.progress === 100);
    if (hasEnded) channel.close();
  };
  channel.postMessage({ thread: threadId, packagePath, ...target } satisfies Job);
}
