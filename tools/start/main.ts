import { buildApp } from '../build/build.ts';
import { startBench } from '../bench/start-bench.ts';
import { ensureChromium } from '../shared/chromium.ts';
import { handOver } from '../shared/programs.ts';
import { appFolder } from '../shared/project.ts';
import { dataFolder } from './data-folder.ts';
import { findElectron } from './electron.ts';

const hasDisplay = (): boolean =>
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/** Electron refuses its sandbox to this user. */
const isLinuxRoot = process.platform === 'linux' && process.getuid?.() === 0;

async function startElectron(program: string): Promise<number> {
  await buildApp('electron');
  return handOver(program, [...(isLinuxRoot ? ['--no-sandbox'] : []), appFolder]);
}

/** Opens the program: in Electron, or on the bench where there is no Electron. */
export default async function start(): Promise<number> {
  const electron = hasDisplay() ? await findElectron() : undefined;
  if (electron) return startElectron(electron);
  if (hasDisplay()) {
    console.log('Electron cannot be downloaded here, so the program opens in the system’s Chromium.');
    await ensureChromium();
  }
  return startBench(['--user-data', dataFolder()]);
}
