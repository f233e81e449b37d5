import { expect, it, vi } from 'vitest';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { installerGuid, installsSilently } from './install-mode.ts';

const { execFile } = vi.hoisted(() => ({ execFile: vi.fn() }));
vi.mock('node:child_process', () => ({ execFile }));
vi.mock('electron', () => ({ app: { getPath: () => '/Users/Jörg/Velkora Connect/Velkora Connect.exe' } }));

it('asks for no rights where the user has installed the program for himself', async () => {
  log.transports.console.level = false;
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const guid = 'f2c27edd-97e3-57b8-aed4-24e0ad017660';
  expect(installerGuid(appManifest.appId)).toBe(guid);
  const noted: Record<string, string> = {};
  execFile.mockImplementation((_program, [, key, , , view]: string[], _options, done) => {
    const path = noted[`${key} ${view}`];
    if (path) done(null, { stdout: `\r\n${key}\r\n    InstallLocation    REG_SZ    ${path}\r\n` });
    else done(new Error('not found'));
  });
  const folder = '/users/jörg/Velkora Connect/';
  expect(await installsSilently()).toBe(false);
  noted[`HKCU\\Software\\${guid} /reg:64`] = folder;
  expect(await installsSilently()).toBe(true);
  noted[`HKLM\\Software\\${guid} /reg:32`] = folder;
  expect(await installsSilently()).toBe(false);
});
