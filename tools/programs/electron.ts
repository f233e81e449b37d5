import { existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { inProject } from '../project.ts';
import { capture } from './run.ts';
import { isFor32BitWindows } from './windows-file.ts';

const packageFolder = inProject('node_modules/electron');
const failureMark = inProject('node_modules/.cache/velkora/electron-download-failed');
const aDay = 24 * 60 * 60 * 1000;

/** There it is as in a release: the controllers' native libraries are 32-bit. */
const isWindows = process.platform === 'win32';

/** Its releases lie beside its source. */
const downloadHost = (): string =>
  process.env.ELECTRON_MIRROR || JSON.parse(readFileSync(`${packageFolder}/package.json`, 'utf8')).repository;

const pathFile = `${packageFolder}/path.txt`;

function installedProgram(): string | undefined {
  const program = existsSync(pathFile) && `${packageFolder}/dist/${readFileSync(pathFile, 'utf8')}`;
  if (!program || !existsSync(program)) return undefined;
  return isWindows && !isFor32BitWindows(program) ? undefined : program;
}

const failedLately = (): boolean => {
  const mark = statSync(failureMark, { throwIfNoEntry: false });
  return mark !== undefined && Date.now() - mark.mtimeMs < aDay;
};

/** The installer itself would wait for minutes on a network without a way out. */
const isReachable = (address: string): Promise<boolean> =>
  fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(5000) }).then(
    () => true,
    () => false,
  );

async function download(): Promise<void> {
  if (await isReachable(downloadHost())) {
    console.log('Downloading Electron …');
    // Its installer takes one of 64 bits for installed.
    rmSync(pathFile, { force: true });
    const env = { ...process.env, ...(isWindows && { ELECTRON_INSTALL_ARCH: 'ia32' }) };
    await capture(process.execPath, [`${packageFolder}/install.js`], { env, timeout: 10 * 60 * 1000 });
  }
  if (installedProgram()) return;
  mkdirSync(dirname(failureMark), { recursive: true });
  writeFileSync(failureMark, '');
}

/** The path of Electron's program, which is downloaded when that is possible. */
export async function findElectron(): Promise<string | undefined> {
  if (!installedProgram() && !failedLately()) await download();
  return installedProgram();
}
