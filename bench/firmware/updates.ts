import { basename } from 'node:path';
import { BroadcastChannel } from 'node:worker_threads';
import type { Connection } from '../controllers/connection.ts';
import { portByEntryPath, updateModeEvents } from '../controllers/ports.ts';
import { driveAt, restartFromDrive, type Drive, type UpdateFault } from './drives.ts';
import { CHANNEL, type Job, type JobReport } from './workers/job.ts';

/** The device that gets new firmware: a drive, or a controller that needn't become one. */
interface UpdateTarget {
  /** How the update fails. Empty if it succeeds. */
  fault: UpdateFault;
  isConnected(): boolean;
  restartWithFirmware(): void;
}

/** The progress between two reports in per cent, and the time in ms. */
const PROGRESS_STEP = 10;
const PROGRESS_INTERVAL = 100;
/** Reported while an update is running, and when it has succeeded. */
const SUCCESS = 1;
const DISCONNECTED = -6;
/** By default, a fault occurs at this progress in per cent, and the update fails with this status. */
const DEFAULT_FAULT = { at: 60, ret: -5 };

/** The names of all packages that were installed, oldest first. */
export const installedPackages: string[] = [];

/** Functions that restart controllers with new firmware, by HID paths. They wait for it as a loader, not as a drive. */
const restartsFromLoader = new Map<string, () => void>();
updateModeEvents.on('loader', ({ hidPath }, restartWithFirmware) =>
  restartsFromLoader.set(hidPath, restartWithFirmware),
);

function driveTarget(drive: Drive): UpdateTarget {
  return {
    fault: drive.fault,
    // Another drive may have got the letter.
    isConnected: () => driveAt(drive.letter) === drive,
    restartWithFirmware: () => restartFromDrive(drive),
  };
}

/** The target for a controller that waits for firmware as a loader. On the bench, it can't be unplugged meanwhile. */
const loaderTarget = (restartWithFirmware: () => void): UpdateTarget => ({
  fault: {},
  isConnected: () => true,
  restartWithFirmware,
});

/** The target for a controller that takes firmware while it's connected as usual. */
function controllerTarget(connection: Connection): UpdateTarget {
  const { updateStatus } = connection.controller.faults;
  return {
    fault: updateStatus === undefined ? {} : { ending: 'fails', ret: updateStatus },
    isConnected: () => !connection.isDisconnected,
    restartWithFirmware() {
      connection.port.installNewestFirmware();
      connection.port.restartController();
    },
  };
}

/**
 * Finds the device that an update script of the program wants to flash: a drive, a controller that waits as a loader,
 * or one that is connected as usual. Undefined if it has been unplugged.
 */
function findTarget({ drive: letter = '', deviceId = '' }: Job): UpdateTarget | undefined {
  const drive = driveAt(letter);
  if (drive) return driveTarget(drive);
  const restartFromLoader = restartsFromLoader.get(deviceId);
  if (restartFromLoader) return loaderTarget(restartFromLoader);
  const connection = portByEntryPath(deviceId)?.connection;
  return connection && controllerTarget(connection);
}

type Report = (update: Omit<JobReport, 'thread'>) => void;

/** Installs a package on a device, and reports the progress. Fails if the device is unplugged or has a fault. */
function runUpdate(packagePath: string, target: UpdateTarget, report: Report): void {
  const { ending, at: faultAt = DEFAULT_FAULT.at, ret: failureStatus = DEFAULT_FAULT.ret } = target.fault;
  let progress = 0;
  const timer = setInterval(() => {
    if (!target.isConnected()) return end({ status: { ret: DISCONNECTED, progress } });
    const hasFaultNow = ending !== undefined && progress >= faultAt;
    if (hasFaultNow) {
      // Nothing more is reported until the device is unplugged.
      if (ending === 'hangs') return;
      if (ending === 'fails') return end({ status: { ret: failureStatus, progress } });
      // The other endings happen to the script itself.
      return end({ ending });
    }
    if (progress < 100) {
      report({ status: { ret: SUCCESS, progress } });
      progress += PROGRESS_STEP;
      return;
    }
    end({ status: { ret: SUCCESS, progress } });
    installedPackages.push(basename(packagePath));
    target.restartWithFirmware();
  }, PROGRESS_INTERVAL);

  function end(lastReport: Parameters<Report>[0]): void {
    clearInterval(timer);
    report(lastReport);
  }
}

const channel = new BroadcastChannel(CHANNEL);
// The channel must not keep the process running.
channel.unref();

// The program's update scripts run in other threads, which know nothing of the simulated controllers. So they send
// their jobs to this thread.
channel.onmessage = ({ data }) => {
  const job = data as Job;
  const report: Report = (update) => channel.postMessage({ ...update, thread: job.thread });
  const target = findTarget(job);
  if (target) runUpdate(job.packagePath, target, report);
  else report({ status: { ret: DISCONNECTED, progress: 0 } });
};
