import { basename } from 'node:path';
import { BroadcastChannel } from 'node:worker_threads';
import { portOf, updateModes } from '../controllers/ports.ts';
import { driveAt, restartFromDrive, type UpdateFault } from './drives.ts';
import { CHANNEL, type Job, type Turn } from './workers/job.ts';

/** What an update goes to. */
interface Target {
  fault: UpdateFault;
  isThere(): boolean;
  /** It restarts with its new firmware. */
  comeBack(): void;
}

const STEP = 10;
const STEP_TIME = 100;
/** The cable fell out. */
const LOST = -6;

/** The files that controllers took, oldest first. */
export const takenFiles: string[] = [];

/** Controllers that wait for firmware as they are, by the paths that they had. */
const loaders = new Map<string, () => void>();
updateModes.on('loader', ({ hidPath }, comeBack) => loaders.set(hidPath, comeBack));

function targetOf({ drive: letter = '', deviceId = '' }: Job): Target | undefined {
  const drive = driveAt(letter);
  if (drive)
    return {
      fault: drive.fault,
      isThere: () => driveAt(letter) === drive,
      comeBack: () => restartFromDrive(drive),
    };
  const comeBack = loaders.get(deviceId);
  if (comeBack) return { fault: {}, isThere: () => true, comeBack };
  const connection = portOf(deviceId)?.connection;
  if (!connection) return undefined;
  const { updateStatus: ret } = connection.controller.faults;
  return {
    fault: ret ? { ending: 'fails', ret } : {},
    isThere: () => !connection.isLost,
    comeBack() {
      connection.port.renew();
      connection.port.restart();
    },
  };
}

const channel = new BroadcastChannel(CHANNEL);
channel.unref();

/** The scripts run in threads of the program, and ask here for what real ones do with their libraries. */
channel.onmessage = ({ data }) => {
  const job = data as Job;
  const target = targetOf(job);
  const tell = (turn: Omit<Turn, 'thread'>): void => channel.postMessage({ ...turn, thread: job.thread });
  if (!target) return tell({ status: { ret: LOST, progress: 0 } });
  const { ending, at = 60, ret = -5 } = target.fault;
  let progress = 0;
  const timer = setInterval(() => {
    const isBad = ending !== undefined && progress >= at;
    // Until the cable is pulled.
    if (isBad && ending === 'hangs' && target.isThere()) return;
    const isOver = !target.isThere() || isBad || progress >= 100;
    if (isOver) clearInterval(timer);
    if (!target.isThere()) return tell({ status: { ret: LOST, progress } });
    if (isBad) return tell(ending === 'fails' ? { status: { ret, progress } } : { ending });
    tell({ status: { ret: 1, progress } });
    if (progress >= 100) {
      takenFiles.push(basename(job.file));
      target.comeBack();
    }
    progress += STEP;
  }, STEP_TIME);
};
