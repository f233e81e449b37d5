import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { dirname, resolve } from 'node:path';
import { promisify } from 'node:util';
import { app } from 'electron';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';

const run = promisify(execFile);

const NAMESPACE = '50e065bc313411e69bab38c9862bdaf3';

/** Under which the installer has noted where the program is: a version 5 UUID of the program's identity. */
export function installerGuid(appId: string): string {
  const digest = createHash('sha1').update(Buffer.from(NAMESPACE, 'hex')).update(appId).digest();
  digest[6] = 0x50 | (digest[6]! & 0x0f);
  digest[8] = 0x80 | (digest[8]! & 0x3f);
  return digest.toString('hex', 0, 16).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

const normalizeInstallPath = (path: string): string =>
  path.trim() &&
  resolve(path.trim())
    .replace(/[\\/]+$/, '')
    .toLowerCase();

/** Both views of the registry, since the installer may have been either. */
async function queryInstallLocation(hive: 'HKLM' | 'HKCU'): Promise<string> {
  const key = `${hive}\\Software\\${installerGuid(appManifest.appId)}`;
  for (const view of ['32', '64'])
    try {
      const args = ['query', key, '/v', 'InstallLocation', `/reg:${view}`];
      const { stdout } = await run('reg.exe', args, { windowsHide: true });
      const [, path] = /InstallLocation\s+REG_\w+\s+(.+)/.exec(stdout) ?? [];
      if (path) return normalizeInstallPath(path);
    } catch {
      // It isn't there.
    }
  return '';
}

/** True when the installer needs no rights that it would have to ask for. */
export async function installsSilently(): Promise<boolean> {
  if (process.platform !== 'win32') return true;
  const current = normalizeInstallPath(dirname(app.getPath('exe')));
  const perMachine = await queryInstallLocation('HKLM');
  const perUser = await queryInstallLocation('HKCU');
  if (current === perMachine) return false;
  if (current !== perUser)
    log.warn('Cannot determine Windows installation mode; using interactive update:', {
      current,
      perMachine,
      perUser,
    });
  return current === perUser;
}
