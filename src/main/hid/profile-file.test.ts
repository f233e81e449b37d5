import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { encryptWithPassword } from '../support/password-cipher.ts';
import { profileResolverV6 } from './families/v6.ts';
import { profileFileUtils } from './profile-file.ts';

const folder = mkdtempSync(join(tmpdir(), 'profile-file-'));
const filePath = join(folder, 'mine.profile');
const { dialog } = vi.hoisted(() => ({ dialog: { showSaveDialog: vi.fn(), showOpenDialog: vi.fn() } }));
vi.mock('electron', () => ({ dialog, BrowserWindow: { getAllWindows: () => [] } }));

const image = Array.from({ length: 680 }, (_, at) => at % 100);

afterAll(() => rmSync(folder, { recursive: true }));

it('exports a profile to an encrypted file and imports it again', async () => {
  dialog.showSaveDialog.mockResolvedValueOnce({ canceled: true, filePath: '' });
  expect(await profileFileUtils.exportProfile(image)).toBe(false);
  dialog.showSaveDialog.mockResolvedValueOnce({ canceled: false, filePath });
  expect(await profileFileUtils.exportProfile(image)).toBe(true);
  expect(readFileSync(filePath, 'utf8')).toBe(encryptWithPassword(JSON.stringify(image), 'QRV7395'));

  dialog.showOpenDialog.mockResolvedValueOnce({ filePaths: [] });
  expect(await profileFileUtils.importProfile()).toBeUndefined();
  expect(dialog.showOpenDialog.mock.lastCall?.[0]).toMatchObject({ defaultPath: folder });
  dialog.showOpenDialog.mockResolvedValueOnce({ filePaths: [filePath] });
  expect(await profileFileUtils.importProfile()).toEqual(profileResolverV6.fromBytes(image));
});

it.each([
  ['with another password', encryptWithPassword(JSON.stringify(image), 'another')],
  ['with an image of another length', encryptWithPassword(JSON.stringify(image.slice(1)), 'QRV7395')],
  ['with a number that is no byte', encryptWithPassword(JSON.stringify(image.with(0, 256)), 'QRV7395')],
  ['that is too large', '0'.repeat(100_000)],
  ['with any other text', 'anything'],
])('refuses a file %s', async (_, text) => {
  writeFileSync(filePath, text);
  dialog.showOpenDialog.mockResolvedValueOnce({ filePaths: [filePath] });
  await expect(profileFileUtils.importProfile()).rejects.toThrow();
});
