import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { inProject } from '../project.ts';
import { runCommand } from './run.ts';
import { isFor32BitWindows } from './windows-file.ts';

const packageFolder = inProject('node_modules/electron');
/** An empty file, which is written when a download of Electron has failed. */
const failureFile = inProject('node_modules/.cache/velkora/electron-download-failed');
/** The time from a failed download to the next attempt, in ms: a day. */
const RETRY_DELAY = 24 * 60 * 60 * 1000;

/** On Windows, Electron must be a 32-bit program as in a release: the controllers' native libraries have 32 bits. */
const isWindows = process.platform === 'win32';

/** Returns the address from which Electron is downloaded: that of its source code, unless a mirror is set. */
function downloadHost(): string {
  if (process.env.ELECTRON_MIRROR) return process.env.ELECTRON_MIRROR;
  const electronManifest = JSON.parse(readFileSync(`${packageFolder}/package.json`, 'utf8'));
  return electronManifest.repository;
}

/** Electron's installer writes this file last. It contains the path of Electron's program. */
const pathFile = `${packageFolder}/path.txt`;

/** Returns the path of Electron's program, or undefined if it's missing or has 64 bits on Windows. */
function findInstalledProgram(): string | undefined {
  if (!existsSync(pathFile)) return undefined;
  const program = `${packageFolder}/dist/${readFileSync(pathFile, 'utf8')}`;
  if (!existsSync(program)) return undefined;
  return isWindows && !isFor32BitWindows(program) ? undefined : program;
}

function hasFailedLately(): boolean {
  const failure = statSync(failureFile, { throwIfNoEntry: false });
  return failure !== undefined && Date.now() - failure.mtimeMs < RETRY_DELAY;
}

/** True if the address answers. Without internet access, Electron's installer would wait for minutes. */
async function isReachable(address: string): Promise<boolean> {
  try {
    await fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(5000) });
    return true;
  } catch {
    return false;
  }
}

/** Downloads Electron if possible. After a failure, `failureFile` keeps the next starts from trying again. */
async function tryDownload(): Promise<void> {
  if (await isReachable(downloadHost())) {
    console.log('Downloading Electron …');
    // Makes the installer also replace an Electron with 64 bits, which it would otherwise keep.
    rmSync(pathFile, { force: true });
    const env = isWindows ? { ...process.env, ELECTRON_INSTALL_ARCH: 'ia32' } : process.env;
    const tenMinutes = 10 * 60 * 1000;
    await runCommand(process.execPath, [`${packageFolder}/install.js`], { env, timeout: tenMinutes });
  }
  if (findInstalledProgram()) return;
  mkdirSync(dirname(failureFile), { recursive: true });
  writeFileSync(failureFile, '');
}

/** Returns the path of Electron's program, after a download if needed. Undefined if that fails. */
export async function findElectron(): Promise<string | undefined> {
  if (!findInstalledProgram() && !hasFailedLately()) await tryDownload();
  return findInstalledProgram();
}
