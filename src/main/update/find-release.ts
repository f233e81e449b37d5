import { net } from 'electron';
import { isRecord } from '#common/plain-data.ts';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { settings } from '../support/settings.ts';

export interface Release {
  version: string;
  /** Holds the installer and what describes it. */
  folder: string;
  installer: string;
  notes: string;
}

const METADATA = 'latest.yml';
const LONGEST_WAIT = 30_000;
const LONGEST_NOTES = 5000;

/** Never from a cache on the way. */
const request = (address: URL, method: 'GET' | 'HEAD'): Promise<Response> =>
  net.fetch(address.href, {
    method,
    headers: { 'cache-control': 'no-cache' },
    signal: AbortSignal.timeout(LONGEST_WAIT),
  });

async function remoteFileExists(address: URL): Promise<boolean> {
  try {
    return (await request(address, 'HEAD')).ok;
  } catch (error) {
    log.warn('Failed to verify remote update file:', address.href, error);
    return false;
  }
}

/** The installer's name, in one of two forms. Only the first entry counts. */
function getUpdateFileName({ files, path }: Record<string, unknown>): string {
  const name = Array.isArray(files) && files.length ? files[0]?.url : path;
  return typeof name === 'string' ? name.replaceAll('\\', '/') : '';
}

/** Plain, or one for each version since. */
function notesIn({ releaseNotes }: Record<string, unknown>): string {
  const parts = [releaseNotes].flat().map((part) => (isRecord(part) ? part.note : part));
  return parts
    .filter((part) => typeof part === 'string')
    .join('\n')
    .slice(0, LONGEST_NOTES);
}

/** A name with a folder says where it is. A bare one can be in two places. */
function candidates(name: string, version: string): URL[] {
  const root = settings.releaseHost;
  if (name.includes('/')) return [new URL('.', new URL(name, root))];
  return [new URL(`${version}/`, root), new URL(`releases/${version}/`, root)];
}

async function locate(version: string, metadata: Record<string, unknown>): Promise<Release> {
  const name = getUpdateFileName(metadata);
  if (!name) throw new Error('Update metadata does not contain an installer path');
  for (const folder of candidates(name, version)) {
    // What comes on an open way could be anybody's program.
    if (folder.protocol !== 'https:') throw new Error(`No safe address for an update: ${folder.href}`);
    const installer = new URL(name.split('/').at(-1)!, folder);
    const found = await Promise.all([installer, new URL(METADATA, folder)].map(remoteFileExists));
    if (found.every(Boolean))
      return { version, folder: folder.href, installer: installer.href, notes: notesIn(metadata) };
  }
  throw new Error(`Cannot locate release files for version ${version}`);
}

/** The newest version that there is, and where to get it when this one is older. */
export async function findRelease(): Promise<{ version: string; release?: Release }> {
  // The program's start need not wait for them.
  const [{ load }, { gt, valid }] = await Promise.all([import('js-yaml'), import('semver')]);
  const address = new URL(METADATA, settings.releaseHost);
  log.info('Checking root app update metadata:', address.href);
  const response = await request(address, 'GET');
  if (!response.ok) throw new Error(`Update metadata request failed: HTTP ${response.status}`);
  const metadata = load(await response.text());
  const { version, ...rest } = isRecord(metadata) ? metadata : {};
  if (typeof version !== 'string' || !valid(version))
    throw new Error(`Invalid update metadata version: ${String(version)}`);
  const release = gt(version, appManifest.version) ? await locate(version, rest) : undefined;
  log.info('Root app update check completed:', { version, ...release });
  return { version, release };
}
