import { net } from 'electron';
import { isRecord } from '#common/plain-data.ts';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { settings } from '../support/settings.ts';

export interface Release {
  version: string;
  /** The address of the folder that has the installer and its metadata. */
  folder: string;
  /** The address of the installer. */
  installer: string;
  notes: string;
}

/** Describes the newest release. */
const METADATA_FILE = 'latest.yml';
/** In milliseconds. */
const REQUEST_TIMEOUT = 30_000;
/** In characters. */
const MAX_NOTES_LENGTH = 5000;

/** Requests the current file, and not a copy from a cache. */
const request = (address: URL, method: 'GET' | 'HEAD'): Promise<Response> =>
  net.fetch(address.href, {
    method,
    headers: { 'cache-control': 'no-cache' },
    signal: AbortSignal.timeout(REQUEST_TIMEOUT),
  });

async function remoteFileExists(address: URL): Promise<boolean> {
  try {
    return (await request(address, 'HEAD')).ok;
  } catch (error) {
    log.warn('Failed to verify remote update file:', address.href, error);
    return false;
  }
}

/** The installer's path: the first one in the metadata's `files`, or `path` if that has none. */
function getUpdateFileName({ files, path }: Record<string, unknown>): string {
  const filePath = Array.isArray(files) && files.length ? files[0]?.url : path;
  return typeof filePath === 'string' ? filePath.replaceAll('\\', '/') : '';
}

/** The release notes of the metadata, which are one text, or a list with an entry for each version. */
function notesOf({ releaseNotes }: Record<string, unknown>): string {
  const notes = [releaseNotes].flat().map((entry) => (isRecord(entry) ? entry.note : entry));
  return notes
    .filter((note) => typeof note === 'string')
    .join('\n')
    .slice(0, MAX_NOTES_LENGTH);
}

/** The folders that the installer can be in. There are two, unless its path already names the folder. */
function possibleFolders(installerPath: string, version: string): URL[] {
  const root = settings.releaseHost;
  if (installerPath.includes('/')) return [new URL('.', new URL(installerPath, root))];
  return [new URL(`${version}/`, root), new URL(`releases/${version}/`, root)];
}

/** Finds the folder that has both the installer and its metadata. */
async function locateRelease(version: string, metadata: Record<string, unknown>): Promise<Release> {
  const installerPath = getUpdateFileName(metadata);
  if (!installerPath) throw new Error('Update metadata does not contain an installer path');
  for (const folder of possibleFolders(installerPath, version)) {
    // On an unencrypted connection, somebody else could send another program.
    if (folder.protocol !== 'https:') throw new Error(`No safe address for an update: ${folder.href}`);
    const installer = new URL(installerPath.split('/').at(-1)!, folder);
    const requiredFiles = [installer, new URL(METADATA_FILE, folder)];
    const areFound = await Promise.all(requiredFiles.map(remoteFileExists));
    if (areFound.every(Boolean))
      return { version, folder: folder.href, installer: installer.href, notes: notesOf(metadata) };
  }
  throw new Error(`Cannot locate release files for version ${version}`);
}

/** Finds the newest version. Its `release` is only there if it is newer than this program. */
export async function findRelease(): Promise<{ version: string; release?: Release }> {
  // These packages are only loaded here, so that they don't delay the program's start.
  const [{ load }, { gt, valid }] = await Promise.all([import('js-yaml'), import('semver')]);
  const address = new URL(METADATA_FILE, settings.releaseHost);
  log.info('Checking root app update metadata:', address.href);
  const response = await request(address, 'GET');
  if (!response.ok) throw new Error(`Update metadata request failed: HTTP ${response.status}`);
  const metadata = load(await response.text());
  const { version, ...rest } = isRecord(metadata) ? metadata : {};
  if (typeof version !== 'string' || !valid(version))
    throw new Error(`Invalid update metadata version: ${String(version)}`);
  const release = gt(version, appManifest.version) ? await locateRelease(version, rest) : undefined;
  log.info('Root app update check completed:', { version, ...release });
  return { version, release };
}
