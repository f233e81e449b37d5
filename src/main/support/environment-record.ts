import { randomUUID } from 'node:crypto';
import { arch, cpus, freemem, platform, release, totalmem, type } from 'node:os';
import { app, screen } from 'electron';
import { appManifest } from './manifest.ts';

const formatPercent = (share: number): string => `${(100 * share).toFixed(1)}%`;

function sampleMemory(): { total: string; usage: string } {
  const total = totalmem();
  return { total: `${Math.round(total / 1024 ** 3)}G`, usage: formatPercent(1 - freemem() / total) };
}

function sampleProcessors(): { model?: string; usage: string } {
  const processors = cpus();
  const busyShares = processors.map(({ times }) => {
    const { idle, user, nice, sys, irq } = times;
    return 1 - idle / (idle + user + nice + sys + irq);
  });
  const mean = busyShares.reduce((sum, share) => sum + share, 0) / busyShares.length;
  return { model: processors.at(-1)?.model, usage: formatPercent(mean) };
}

/** Measured when the program starts, so that its own load isn't included. */
const systemInfo = {
  cwd: process.cwd(),
  mermorySpec: sampleMemory(),
  cpuSpec: sampleProcessors(),
  sessionId: randomUUID(),
};

function orNull<Value>(read: () => Value): Value | null {
  try {
    return read();
  } catch {
    return null;
  }
}

function primaryDisplay(): object {
  const { scaleFactor, size, workAreaSize } = screen.getPrimaryDisplay();
  return { scaleFactor, size, workAreaSize };
}

/** Describes the computer and the program for support. Call only once Electron is ready. */
export const environmentRecord = (): object => ({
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
  gpuFeatureStatus: orNull(() => app.getGPUFeatureStatus()),
  primaryDisplay: orNull(primaryDisplay),
});
