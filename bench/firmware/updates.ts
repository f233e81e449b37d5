import { basename } from 'node:path';
import { BroadcastChannel } from 'node:worker_threads';
import { portOf, updateModeEvents } from '../controllers/ports.ts';
import { driveAt, restartFromDrive, type UpdateFault } from './drives.ts';
import { CHANNEL, type Job, type JobReport } from './workers/job.ts';

/** The device that is being updated. */
interface UpdateTarget {
  fault: UpdateFault;
  isConnected(): boolean;
  /** Restarts the device with its new firmware. */
  restartWithFirmware(): void;
}

/** An update reports its progress in steps of 10 %, each after 100 ms. */
const PROGRESS_STEP = 10;
const PROGRESS_INTERVAL = 100;
/** The status for a device that has been disconnected. */
const DISCONNECTED = -6;

/** The names of the packages that were installed, oldest first. */
export const takenFiles: string[] = [];

/** How to restart each controller that waits for firmware as a loader, by the HID path that it had. */
const loaders = new Map<string, () => void>();
updateModeEvents.on('loader', ({ hidPath }, restart) => loaders.set(hidPath, restart));

/** Finds the device that a job is for: a drive, a loader, or a connected controller. */
function targetOf({ drive: letter = '', deviceId = '' }: Job): UpdateTarget | undefined {
  const drive = driveAt(letter);
  if (drive)
    return {
      fault: drive.fault,
      isConnected: () => driveAt(letter) === drive,
      restartWithFirmware: () => restartFromDrive(drive),
    };
  const restartWithFirmware = loaders.get(deviceId);
  if (restartWithFirmware) return { fault: {}, isConnected: () => true, restartWithFirmware };
  const connection = portOf(deviceId)?.connection;
  if (!connection) return undefined;
  const { updateStatus: ret } = connection.controller.faults;
  return {
    fault: ret ? { ending: 'fails', ret } : {},
    isConnected: () => !connection.isDisconnected,
    restartWithFirmware() {
      connection.port.installNewestFirmware();
      connection.port.restart();
    },
  };
}

const channel = new BroadcastChannel(CHANNEL);
channel.unref();

/**
 * The update scripts run in threads of the program. They send their jobs here, as only this side knows the simulated
 * controllers.
 */
channel.onmessage = ({ data }) => {
  const job = data as Job;
  const target = targetOf(job);
  const report = (update: Omit<JobReport, 'thread'>): void =>
    channel.postMessage({ ...update, thread: job.thread });
  if (!target) return report({ status: { ret: DISCONNECTED, progress: 0 } });
  const { ending, at = 60, ret = -5 } = target.fault;
  let progress = 0;
  const timer = setInterval(() => {
    const isFailing = ending !== undefined && progress >= at;
    // A hanging update only ends when the cable is pulled.
    if (isFailing && ending === 'hangs' && target.isConnected()) return;
    const hasEnded = !target.isConnected() || isFailing || progress >= 100;
    if (hasEnded) clearInterval(timer);
    if (!target.isConnected()) return report({ status: { ret: DISCONNECTED, progress } });
    if (isFailing) return report(ending === 'fails' ? { status: { ret, progress } } : { ending });
    report({ status: { ret: 1, progress } });
    if (progress >= 100) {
      takenFiles.push(basename(job.file));
      target.restartWithFirmware();
    }
    progress += PROGRESS_STEP;
  }, PROGRESS_INTERVAL);
};
