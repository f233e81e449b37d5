import { randomUUID } from 'node:crypto';
import { arch, cpus, freemem, platform, release, totalmem, type } from 'node:os';
import { app, screen } from 'electron';
import { appManifest } from './manifest.ts';

const formatPercent = (share: number): string => `${(100 * share).toFixed(1)}%`;

/** Returns how much memory the computer has, and which share of it is in use, such as `16G` and `45.3%`. */
function describeMemory(): { total: string; usage: string } {
  const total = totalmem();
  const gigabytes = Math.round(total / 1024 ** 3);
  return { total: `${gigabytes}G`, usage: formatPercent(1 - freemem() / total) };
}

/** Returns the model of the processors, and how busy they were on average since the computer was started. */
function describeProcessors(): { model?: string; usage: string } {
  const processors = cpus();
  const busyShares = processors.map(({ times }) => {
    const { idle, user, nice, sys, irq } = times;
    return 1 - idle / (idle + user + nice + sys + irq);
  });
  const meanShare = busyShares.reduce((sum, share) => sum + share, 0) / busyShares.length;
  // Usually, all processors are of the same model.
  return { model: processors.at(-1)?.model, usage: formatPercent(meanShare) };
}

/** Facts about the computer when the program starts. Later, the usage would include the program's own. */
const systemInfo = {
  cwd: process.cwd(),
  mermorySpec: describeMemory(),
  cpuSpec: describeProcessors(),
  sessionId: randomUUID(),
};

/** Calls a function, and returns null if it throws. So the log at least gets all other values. */
function readOrNull<Value>(read: () => Value): Value | null {
  try {
    return read();
  } catch {
    return null;
  }
}

function describePrimaryDisplay(): object {
  const { scaleFactor, size, workAreaSize } = screen.getPrimaryDisplay();
  return { scaleFactor, size, workAreaSize };
}

/**
 * Returns facts about the program and the computer for the log, where support looks for the cause of a problem. Call
 * this after Electron's `ready` event.
 */
export const describeEnvironment = (): object => ({
  appVersion: `v${appManifest.version}`,
  osType: platform(),
  osVersion: `${type()} ${release()}`,
  arch: arch(),
  ...systemInfo,
  locale: app.getLocale(),
  appPath: app.getAppPath(),
  exePath: app.getPath('exe'),
  userDataPath: app.getPath('userData'),
  versions: process.versions,
  gpuFeatureStatus: readOrNull(() => app.getGPUFeatureStatus()),
  primaryDisplay: readOrNull(describePrimaryDisplay),
});
