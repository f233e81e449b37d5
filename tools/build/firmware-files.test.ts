import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { checkPackage, verifiedPackagePath } from '../../src/main/devices/firmware/package-file.ts';
import { missingFirmwareFiles, writeDigests } from './firmware-files.ts';

it('tells developers which firmware files are missing or empty, for both key types of a controller', () => {
  const folder = mkdtempSync(join(tmpdir(), 'dfu-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, 'packages'));
  writeFileSync(join(folder, 'packages/QX_Z9CE_V233_Key.ufw'), '');
  const missing = missingFirmwareFiles(folder);
  expect(missing).toEqual(
    expect.arrayContaining([
      'upgradWoker.js',
      'XInputUtil_x86.dll',
      'packages/JL703N_No_Key.ufw',
      'packages/QX_V6_DEVICE_V123_Key.ufw',
      'packages/QX_V6_DEVICE_V123_No_Key.ufw',
      'packages/QX_Z9CE_V233_No_Key.ufw',
      'packages/QX_Z9CE_V233_Key.ufw',
      'packages/Z9XS_Updater-40.dat',
    ]),
  );
  expect(new Set(missing).size).toBe(missing.length);
});

it('accepts an included firmware package only if it is unchanged, and any firmware file that the player has picked', async () => {
  const resources = mkdtempSync(join(tmpdir(), 'resources-'));
  onTestFinished(() => rmSync(resources, { recursive: true }));
  vi.spyOn(app, 'getAppPath').mockReturnValue(join(resources, 'app.asar'));
  const fileOf = (path: string): string => join(resources, 'dfu', path);
  const [Path, damagedPath] = ['packages/QX_Z9CE_V233_Key.ufw', 'packages/QX_Z9CE_V233_No_Key.ufw'];
  mkdirSync(fileOf('packages'), { recursive: true });
  for (const path of [Path, damagedPath]) writeFileSync(fileOf(path), `firmware ${Math.random()}`);
  writeDigests(fileOf(''));
  await checkPackage({ Path });
  writeFileSync(fileOf(damagedPath), 'firm');
  expect(await verifiedPackagePath({ Path })).toBe(fileOf(Path));
  await expect(checkPackage({ Path })).rejects.toThrow('damaged');
  expect(await verifiedPackagePath({ Path: fileOf(damagedPath) })).toBe(fileOf(damagedPath));
  // A package that isn't listed in digests.json.
  writeFileSync(fileOf('packages/new.ufw'), 'firmware');
  await expect(verifiedPackagePath({ Path: 'packages/new.ufw' })).rejects.toThrow('not of this release');
  rmSync(fileOf('digests.json'));
  await expect(verifiedPackagePath({ Path })).rejects.toThrow();
});
