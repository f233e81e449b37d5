import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { capture } from './run.ts';
import { inProject } from '../project.ts';

const packageFolder = inProject('node_modules/electron');
const failureMark = inProject('node_modules/.cache/velkora/electron-download-failed');
const aDay = 24 * 60 * 60 * 1000;

/** Its releases lie beside its source. */
const downloadHost = (): string =>
  process.env.ELECTRON_MIRROR || JSON.parse(readFileSync(`${packageFolder}/package.json`, 'utf8')).repository;

function installedProgram(): string | undefined {
  const pathFile = `${packageFolder}/path.txt`;
  const program = existsSync(pathFile) && `${packageFolder}/dist/${readFileSync(pathFile, 'utf8')}`;
  return program && existsSync(program) ? program : undefined;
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
    // As in a release: the controllers' native libraries are 32-bit.
    const arch = process.platform === 'win32' && { ELECTRON_INSTALL_ARCH: 'ia32' };
    const env = { ...process.env, ...arch };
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
