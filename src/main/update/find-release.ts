import { release as getSystemVersion } from 'node:os';
import { net } from 'electron';
import { isPlainObject } from '#common/plain-data.ts';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { makerConstants } from '../support/maker-constants.ts';

export interface Release {
  version: string;
  /** The address of the folder with the installer and its metadata file. */
  folder: string;
  /** The address of the installer. */
  installer: string;
  notes: string;
}

/** The file that describes a release. The host has one for the newest release, and one beside each installer. */
const METADATA_FILE = 'latest.yml';
const REQUEST_TIMEOUT = 30_000;
const MAX_NOTES_LENGTH = 5000;

/** Requests a file of the release host. `HEAD` only finds out whether the file exists. */
const requestFile = (address: URL, method: 'GET' | 'HEAD'): Promise<Response> =>
  net.fetch(address.href, {
    method,
    headers: { 'cache-control': 'no-cache' },
    signal: AbortSignal.timeout(REQUEST_TIMEOUT),
  });

/** True if the release host has the file. False if not, or if the host can't be reached. */
async function remoteFileExists(address: URL): Promise<boolean> {
  try {
    return (await requestFile(address, 'HEAD')).ok;
  } catch (error) {
    log.warn('Failed to verify remote update file:', address.href, error);
    return false;
  }
}

/** Returns the installer's path, or an empty text if the metadata has none. Older metadata has it in `path`. */
function getUpdateFileName({ files, path }: Record<string, unknown>): string {
  const filePath = Array.isArray(files) && files.length ? files[0]?.url : path;
  return typeof filePath === 'string' ? filePath.replaceAll('\\', '/') : '';
}

/** Returns the release notes as one text. The metadata has a text, or a list with an entry for each version. */
function notesOf({ releaseNotes }: Record<string, unknown>): string {
  const notes = [releaseNotes].flat().map((entry) => (isPlainObject(entry) ? entry.note : entry));
  return notes
    .filter((note) => typeof note === 'string')
    .join('\n')
    .slice(0, MAX_NOTES_LENGTH);
}

/** Returns the folders that may contain the installer. If its path has none, there are two, named after the version. */
function possibleFolders(installerPath: string, version: string): URL[] {
  const root = makerConstants.releaseHost;
  const hasFolder = installerPath.includes('/');
  if (hasFolder) return [new URL('.', new URL(installerPath, root))];
  return [new URL(`${version}/`, root), new URL(`releases/${version}/`, root)];
}

/** Finds the folder that contains both the installer and its metadata file. Rejects if there is none. */
async function locateRelease(version: string, metadata: Record<string, unknown>): Promise<Release> {
  const installerPath = getUpdateFileName(metadata);
  if (!installerPath) throw new Error('Update metadata does not contain an installer path');
  for (const folder of possibleFolders(installerPath, version)) {
    // Without encryption, an attacker in the network could replace the installer by another program.
    if (folder.protocol !== 'https:') throw new Error(`No safe address for an update: ${folder.href}`);
    const installerName = installerPath.split('/').at(-1)!;
    const installer = new URL(installerName, folder);
    const requiredFiles = [installer, new URL(METADATA_FILE, folder)];
    const areFound = await Promise.all(requiredFiles.map(remoteFileExists));
    if (areFound.every(Boolean))
      return { version, folder: folder.href, installer: installer.href, notes: notesOf(metadata) };
  }
  throw new Error(`Cannot locate release files for version ${version}`);
}

// The functions below import the packages that only they need, as these would delay the program's start.

/** Reads the file that describes the newest release. */
async function fetchMetadata(): Promise<Record<string, unknown>> {
  const { load } = await import('js-yaml');
  const address = new URL(METADATA_FILE, makerConstants.releaseHost);
  log.info('Checking root app update metadata:', address.href);
  const response = await requestFile(address, 'GET');
  if (!response.ok) throw new Error(`Update metadata request failed: HTTP ${response.status}`);
  const metadata = load(await response.text());
  return isPlainObject(metadata) ? metadata : {};
}

/**
 * Looks for the newest version. The result only has a `release` if that version is newer than this program, and runs on
 * this version of Windows.
 */
export async function findRelease(): Promise<{ version: string; release?: Release }> {
  const { gt, gte, valid } = await import('semver');
  const { version, ...otherMetadata } = await fetchMetadata();
  if (typeof version !== 'string' || !valid(version))
    throw new Error(`Invalid update metadata version: ${String(version)}`);
  // The oldest version of Windows on which the release runs. Null if the metadata names none.
  const minimumSystem = valid(String(otherMetadata.minimumSystemVersion));
  const runsOnThisSystem = minimumSystem === null || gte(getSystemVersion(), minimumSystem);
  const canInstall = runsOnThisSystem && gt(version, appManifest.version);
  const release = canInstall ? await locateRelease(version, otherMetadata) : undefined;
  log.info('Root app update check completed:', { version, ...release });
  return { version, release };
}
