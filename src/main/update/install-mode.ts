import { createHash } from 'node:crypto';
import { dirname, resolve } from 'node:path';
import { app } from 'electron';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { NativeLibrary } from '../support/native-library.ts';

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

/** Roots of the registry: what holds for this user, and for all. */
const USER = 0x80000001;
const MACHINE = 0x80000002;
/** Its two views, since the installer may have been either, and that the value must be a text. */
const VIEWS = [0x20002, 0x10002];
const LONGEST_PATH = 65536;

/** Asked by a program of its own, the registry answers with question marks in place of many letters. */
async function readInstallLocation(root: number): Promise<string> {
  const library = await NativeLibrary.open('advapi32', '__stdcall');
  for (const view of VIEWS) {
    const path = Buffer.alloc(LONGEST_PATH);
    const size = Buffer.alloc(4);
    size.writeUInt32LE(path.length);
    const result = library.callHere({
      name: 'RegGetValueW',
      types: ['void *', 'str16', 'str16', 'uint32', 'void *', 'void *', 'void *'],
      values: [
        root,
        `Software\\${installerGuid(appManifest.appId)}`,
        'InstallLocation',
        view,
        null,
        path,
        size,
      ],
    });
    if (result === 0) return normalizeInstallPath(path.toString('utf16le').split('\0')[0]!);
  }
  return '';
}

/** A program that lacks what it asks with may need the new installation most. */
const queryInstallLocation = (root: number): Promise<string> =>
  readInstallLocation(root).catch((error) => {
    log.warn('place of the installation not asked', error);
    return '';
  });

/** True when the installer needs no rights that it would have to ask for. */
export async function installsSilently(): Promise<boolean> {
  if (process.platform !== 'win32') return true;
  const current = normalizeInstallPath(dirname(app.getPath('exe')));
  const perMachine = await queryInstallLocation(MACHINE);
  const perUser = await queryInstallLocation(USER);
  if (current === perMachine) return false;
  if (current !== perUser)
    log.warn('Cannot determine Windows installation mode; using interactive update:', {
      current,
      perMachine,
      perUser,
    });
  return current === perUser;
}
