import { createHash } from 'node:crypto';
import { dirname, resolve } from 'node:path';
import { app } from 'electron';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { NativeLibrary } from '../support/native-library.ts';

/** A UUID that the installer combines with the program's id, in hexadecimal digits. */
const NAMESPACE = '50e065bc313411e69bab38c9862bdaf3';

/** Returns the name under which the installer stores the program's folder in the registry: a UUID of version 5. */
export function installerGuid(appId: string): string {
  const uuid = createHash('sha1').update(Buffer.from(NAMESPACE, 'hex')).update(appId).digest();
  // The first half of byte 6 is the UUID's version, and the first two bits of byte 8 are its variant.
  uuid[6] = 0x50 | (uuid[6]! & 0x0f);
  uuid[8] = 0x80 | (uuid[8]! & 0x3f);
  const digits = uuid.toString('hex', 0, 16);
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

function normalizeInstallPath(path: string): string {
  const trimmedPath = path.trim();
  if (!trimmedPath) return '';
  return resolve(trimmedPath)
    .replace(/[\\/]+$/, '')
    .toLowerCase();
}

const CURRENT_USER = 0x80000001;
const LOCAL_MACHINE = 0x80000002;
/**
 * With the first flags, Windows reads what a 32-bit program has stored in the registry, and with the second ones, what
 * a 64-bit program has stored. The installer may be either.
 */
const READ_FLAGS = [0x20002, 0x10002];
const MAX_PATH_SIZE = 65536;

/**
 * Returns the folder that the installer has stored in a part of the registry, if any. Command line tools can't be used
 * for that, as they print question marks instead of many letters.
 */
function readInstallFolder(library: NativeLibrary, registryPart: number, flags: number): string | undefined {
  const key = `Software\\${installerGuid(appManifest.appId)}`;
  const ignoredType = null;
  // Windows writes the folder into `path`, and reads from `size` how much room there is.
  const path = Buffer.alloc(MAX_PATH_SIZE);
  const size = Buffer.alloc(4);
  size.writeUInt32LE(path.length);
  const result = library.callSync({
    name: 'RegGetValueW',
    types: ['void *', 'str16', 'str16', 'uint32', 'void *', 'void *', 'void *'],
    values: [registryPart, key, 'InstallLocation', flags, ignoredType, path, size],
  });
  const isFound = result === 0;
  if (!isFound) return undefined;
  const [pathBeforeNul] = path.toString('utf16le').split('\0');
  return pathBeforeNul;
}

/**
 * Resolves to the folder that the installer has stored in a part of the registry, or to an empty text if there is none.
 */
async function queryInstallLocation(registryPart: number): Promise<string> {
  try {
    const library = await NativeLibrary.open('advapi32', '__stdcall');
    for (const flags of READ_FLAGS) {
      const folder = readInstallFolder(library, registryPart, flags);
      if (folder !== undefined) return normalizeInstallPath(folder);
    }
  } catch (error) {
    // An error must not stop the update. The program may lack a file, for example, which the update brings back.
    log.warn('Failed to read the install folder:', error);
  }
  return '';
}

/**
 * Resolves to true if the program is installed for this user only. Otherwise, the installer needs a window, as Windows
 * asks for an administrator's permission.
 */
export async function canInstallSilently(): Promise<boolean> {
  // Only the installer for Windows asks for a permission.
  if (process.platform !== 'win32') return true;
  const currentFolder = normalizeInstallPath(dirname(app.getPath('exe')));
  const folderForAllUsers = await queryInstallLocation(LOCAL_MACHINE);
  const folderForThisUser = await queryInstallLocation(CURRENT_USER);
  if (currentFolder === folderForAllUsers) return false;
  if (currentFolder === folderForThisUser) return true;
  log.warn('Cannot determine Windows installation mode; using interactive update:', {
    current: currentFolder,
    perMachine: folderForAllUsers,
    perUser: folderForThisUser,
  });
  return false;
}
