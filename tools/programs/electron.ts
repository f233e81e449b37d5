import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { inProject } from '../project.ts';
import { capture } from './run.ts';
import { isFor32BitWindows } from './windows-file.ts';

const packageFolder = inProject('node_modules/electron');
/** This file is written when a download has failed, so that not every start tries again. */
const failureFile = inProject('node_modules/.cache/velkora/electron-download-failed');
const DAY = 24 * 60 * 60 * 1000;

/** On Windows, Electron must be a 32-bit program as in a release: the controllers' native libraries are 32-bit. */
const isWindows = process.platform === 'win32';

/** The address where Electron's releases are: that of its source, unless a mirror is set. */
const downloadHost = (): string =>
  process.env.ELECTRON_MIRROR || JSON.parse(readFileSync(`${packageFolder}/package.json`, 'utf8')).repository;

/** Electron's installer writes the name of the program into this file. */
const pathFile = `${packageFolder}/path.txt`;

/** Returns the path of Electron's program, or undefined if it's missing or has 64 bits on Windows. */
function findInstalledProgram(): string | undefined {
  const program = existsSync(pathFile) && `${packageFolder}/dist/${readFileSync(pathFile, 'utf8')}`;
  if (!program || !existsSync(program)) return undefined;
  return isWindows && !isFor32BitWindows(program) ? undefined : program;
}

const hasFailedLately = (): boolean => {
  const failureStatus = statSync(failureFile, { throwIfNoEntry: false });
  return failureStatus !== undefined && Date.now() - failureStatus.mtimeMs < DAY;
};

/**
 * Whether an address answers within 5 s. This is checked first, since Electron's installer would wait for minutes
 * without internet access.
 */
const isReachable = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(5000) }).then(
    () => true,
    () => false,
  );

/** Downloads Electron into its package's folder, or notes that this has failed. */
async function download(): Promise<void> {
  if (await isReachable(downloadHost())) {
    console.log('Downloading Electron …');
    // Otherwise the installer would keep a 64-bit Electron.
    rmSync(pathFile, { force: true });
    const env = { ...process.env, ...(isWindows && { ELECTRON_INSTALL_ARCH: 'ia32' }) };
    await capture(process.execPath, [`${packageFolder}/install.js`], { env, timeout: 10 * 60 * 1000 });
  }
  if (findInstalledProgram()) return;
  mkdirSync(dirname(failureFile), { recursive: true });
  writeFileSync(failureFile, '');
}

/** Returns the path of Electron's program, or undefined. If it's missing, this tries to download it first. */
export async function findElectron(): Promise<string | undefined> {
  if (!findInstalledProgram() && !hasFailedLately()) await download();
  return findInstalledProgram();
}
