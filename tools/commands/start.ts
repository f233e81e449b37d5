import { homedir } from 'node:os';
import { join } from 'node:path';
import { hasDisplay } from '../../bench/desktop/chromium.ts';
import { buildIfStale } from '../build/freshness.ts';
import { buildAll } from '../build/parts.ts';
import { packagesForStart } from '../build/windows-packages.ts';
import { ensureChromium } from '../programs/chromium.ts';
import { findElectron } from '../programs/electron.ts';
import { runInForeground } from '../programs/run.ts';
import { appFolder, manifest } from '../project.ts';
import bench from './bench.ts';

const { platform, env } = process;

const isLinuxRoot = platform === 'linux' && process.getuid?.() === 0;

/** Returns the folder where Electron keeps the program's data. */
function dataFolder(): string {
  const home = homedir();
  if (platform === 'win32') return join(env.APPDATA ?? join(home, 'AppData/Roaming'), manifest.name);
  if (platform === 'darwin') return join(home, 'Library/Application Support', manifest.name);
  return join(env.XDG_CONFIG_HOME || join(home, '.config'), manifest.name);
}

/** Opens the program in Electron, or on the bench if Electron or a display is missing. Returns the exit code. */
export default async function start(): Promise<number> {
  const electronPath = hasDisplay ? await findElectron() : undefined;
  if (electronPath) {
    await buildAll();
    // On Windows, Electron is a 32-bit program, and needs native packages of its own.
    if (platform === 'win32') await buildIfStale(packagesForStart);
    // Electron refuses to start for root unless its sandbox is off.
    const flags = isLinuxRoot ? ['--no-sandbox'] : [];
    return runInForeground(electronPath, [...flags, appFolder]);
  }
  // Without a display, the bench prints an address to open in a browser elsewhere.
  if (hasDisplay) {
    console.log('Electron cannot be downloaded here, so the program opens in the system’s Chromium.');
    await ensureChromium();
  }
  // The program uses the same data as in Electron.
  return bench(['--user-data', dataFolder()]);
}
