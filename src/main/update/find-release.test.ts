import { beforeEach, expect, it, vi } from 'vitest';
import { log } from '../support/log.ts';
import { makerConstants } from '../support/maker-constants.ts';
import { findRelease } from './find-release.ts';

const { fetch } = vi.hoisted(() => ({ fetch: vi.fn() }));
vi.mock('electron', () => ({ net: { fetch } }));
log.transports.console.level = false;

const root = makerConstants.releaseHost;
/** The paths whose existence was checked. */
let checkedPaths: string[];

/** Simulates a release host with this `latest.yml` and these other files. */
function mockHost(metadata: string, ...files: string[]): void {
  fetch.mockImplementation(async (address: string, { method }: RequestInit) => {
    const path = address.replace(root, '');
    if (method === 'GET') return new Response(metadata);
    checkedPaths.push(path);
    return new Response(null, { status: files.includes(path) ? 200 : 404 });
  });
}

beforeEach(() => void (checkedPaths = []));

it.each([
  ['in the first of two folders', 'S.exe', ['9.0.0/S.exe', '9.0.0/latest.yml'], '9.0.0/'],
  [
    'in the second folder if the first one lacks the metadata',
    'S.exe',
    ['9.0.0/S.exe', 'releases/9.0.0/S.exe', 'releases/9.0.0/latest.yml'],
    'releases/9.0.0/',
  ],
  [
    'in the folder that its path names',
    'win\\\\new\\\\S.exe',
    ['win/new/S.exe', 'win/new/latest.yml'],
    'win/new/',
  ],
])('finds a newer release %s', async (_, name, files, folder) => {
  mockHost(`version: 9.0.0\nfiles: [{ url: "${name}" }, { url: other.exe }]\npath: old.exe`, ...files);
  expect((await findRelease()).release).toMatchObject({
    version: '9.0.0',
    folder: root + folder,
    installer: `${root}${folder}S.exe`,
  });
});

it.each([
  ['is not newer', '1.14.5', '1.0.0'],
  ['needs a newer Windows', '9.0.0', '99.0.0'],
])('looks for no files if the release %s', async (_, version, minimumSystemVersion) => {
  mockHost(`version: ${version}\npath: S.exe\nminimumSystemVersion: ${minimumSystemVersion}`);
  expect(await findRelease()).toEqual({ version, release: undefined });
  expect(checkedPaths).toEqual([]);
});

it.each([
  ['version: 9.0.0', 'does not contain an installer'],
  ['version: 9.0.0\npath: S.exe', 'Cannot locate release files for version 9.0.0'],
  ['version: newest\npath: S.exe', 'Invalid update metadata version: newest'],
  ['version: 9.0.0\npath: http://127.0.0.1/S.exe', 'No safe address'],
  ['<html>', 'Invalid update metadata version'],
])('refuses %j', async (metadata, reason) => {
  mockHost(metadata);
  await expect(findRelease()).rejects.toThrow(reason);
});
