import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { choosePicture } from './choose-picture.ts';

const { window, showOpenDialog } = vi.hoisted(() => ({ window: {}, showOpenDialog: vi.fn() }));
vi.mock('electron', () => ({
  BrowserWindow: { getAllWindows: () => [window] },
  dialog: { showOpenDialog },
}));

it('reads the chosen picture, and rejects other files and huge ones', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'choose-picture-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const chooseFile = (name: string, size?: number) => {
    const path = join(folder, name);
    if (size) writeFileSync(path, 'BM');
    if (size) truncateSync(path, size);
    showOpenDialog.mockResolvedValueOnce({ filePaths: name ? [path] : [] });
    return choosePicture();
  };
  expect(await chooseFile('')).toBeUndefined();
  expect(await chooseFile('mine.BMP', 3)).toEqual(new Uint8Array([66, 77, 0]));
  expect(showOpenDialog.mock.lastCall?.[0]).toBe(window);
  await expect(chooseFile('photo.gif', 3)).rejects.toThrow('Not a picture');
  await expect(chooseFile('photo.png', 64 * 1024 * 1024 + 1)).rejects.toThrow('Too large');
  await expect(chooseFile('gone.png')).rejects.toThrow();
});
