import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { missingFirmware } from './firmware-files.ts';

it('misses each package for controllers with either key, and a damaged one', () => {
  const folder = mkdtempSync(join(tmpdir(), 'dfu-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, 'packages'));
  writeFileSync(join(folder, 'packages/QX_Z9CE_V233_Key.ufw'), 'damaged');
  const missing = missingFirmware(folder);
  expect(missing).toEqual(
    expect.arrayContaining([
      'upgradWoker.js',
      'XInputUtil_x86.dll',
      'packages/JL703N_No_Key.ufw',
      'packages/QX_V6_DEVICE_V123_Key.ufw',
      'packages/QX_V6_DEVICE_V123_No_Key.ufw',
      'packages/QX_Z9CE_V233_No_Key.ufw',
      'packages/QX_Z9CE_V233_Key.ufw (another one)',
      'packages/Z9XS_Updater-40.dat',
    ]),
  );
  expect(new Set(missing).size).toBe(missing.length);
});
