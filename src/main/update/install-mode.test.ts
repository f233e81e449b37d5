import { expect, it, vi } from 'vitest';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { installerGuid, canInstallSilently } from './install-mode.ts';

const callSync = vi.hoisted(() => vi.fn());
vi.mock('../support/native-library.ts', () => ({ NativeLibrary: { open: async () => ({ callSync }) } }));
vi.mock('electron', () => ({ app: { getPath: () => '/Users/Юра 游/Velkora Connect/Velkora Connect.exe' } }));

it('installs silently only if the program is installed for this user alone', async () => {
  log.transports.console.level = false;
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const guid = 'f2c27edd-97e3-57b8-aed4-24e0ad017660';
  expect(installerGuid(appManifest.appId)).toBe(guid);
  /** The values in the registry, by root key, key, name and flags. */
  const registry: Record<string, string> = {};
  callSync.mockImplementation(({ values: [root, key, name, flags, , buffer] }) => {
    const path = registry[`${root.toString(16)} ${key} ${name} ${flags.toString(16)}`];
    if (path) buffer.write(`${path}\0`, 'utf16le');
    return path ? 0 : 2;
  });
  const folder = '/users/юра 游/Velkora Connect/';
  expect(await canInstallSilently()).toBe(false);
  registry[`80000001 Software\\${guid} InstallLocation 10002`] = folder;
  expect(await canInstallSilently()).toBe(true);
  registry[`80000002 Software\\${guid} InstallLocation 20002`] = folder;
  expect(await canInstallSilently()).toBe(false);

  callSync.mockImplementation(() => {
    throw new Error('koffi.node is missing');
  });
  expect(await canInstallSilently()).toBe(false);
});
