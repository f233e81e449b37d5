import { createHash } from 'node:crypto';
import { dirname, resolve } from 'node:path';
import { app } from 'electron';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { NativeLibrary } from '../support/native-library.ts';

/** The namespace from which the installer derives its UUIDs. */
const NAMESPACE = '50e065bc313411e69bab38c9862bdaf3';

/** The registry key where the installer stores the program's folder. It is a version 5 UUID of the app id. */
export function installerGuid(appId: string): string {
  const digest = createHash('sha1').update(Buffer.from(NAMESPACE, 'hex')).update(appId).digest();
  // A UUID contains its version, 5, and its variant.
  digest[6] = 0x50 | (digest[6]! & 0x0f);
  digest[8] = 0x80 | (digest[8]! & 0x3f);
  return digest.toString('hex', 0, 16).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** Makes paths comparable: absolute, in lower case, without a separator at the end. */
const normalizeInstallPath = (path: string): string =>
  path.trim() &&
  resolve(path.trim())
    .replace(/[\\/]+$/, '')
    .toLowerCase();

/** The registry's root keys for the current user and for the whole machine. */
const CURRENT_USER = 0x80000001;
const LOCAL_MACHINE = 0x80000002;
/** Flags to read a text from the registry's 32-bit and 64-bit view. The installer may have used either one. */
const VIEW_FLAGS = [0x20002, 0x10002];
/** In bytes. */
const MAX_PATH_SIZE = 65536;

/**
 * Reads the program's folder from the registry. This calls Windows itself, since the output of a command line tool has
 * question marks in place of many letters.
 */
async function readInstallLocation(root: number): Promise<string> {
  const library = await NativeLibrary.open('advapi32', '__stdcall');
  for (const viewFlags of VIEW_FLAGS) {
    const path = Buffer.alloc(MAX_PATH_SIZE);
    const size = Buffer.alloc(4);
    size.writeUInt32LE(path.length);
    const result = library.callHere({
      name: 'RegGetValueW',
      types: ['void *', 'str16', 'str16', 'uint32', 'void *', 'void *', 'void *'],
      values: [
        root,
        `Software\\${installerGuid(appManifest.appId)}`,
        'InstallLocation',
        viewFlags,
        null,
        path,
        size,
      ],
    });
    const isFound = result === 0;
    if (isFound) return normalizeInstallPath(path.toString('utf16le').split('\0')[0]!);
  }
  return '';
}

/** An error must not stop the update: a program whose native module is missing is repaired by a new installation. */
const queryInstallLocation = (root: number): Promise<string> =>
  readInstallLocation(root).catch((error) => {
    log.warn('place of the installation not asked', error);
    return '';
  });

/** True if the installer needs no administrator rights, since the program is installed for this user only. */
export async function installsSilently(): Promise<boolean> {
  if (process.platform !== 'win32') return true;
  const current = normalizeInstallPath(dirname(app.getPath('exe')));
  const perMachine = await queryInstallLocation(LOCAL_MACHINE);
  const perUser = await queryInstallLocation(CURRENT_USER);
  if (current === perMachine) return false;
  if (current !== perUser)
    log.warn('Cannot determine Windows installation mode; using interactive update:', {
      current,
      perMachine,
      perUser,
    });
  return current === perUser;
}
