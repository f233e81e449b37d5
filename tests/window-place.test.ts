import { expect, it } from 'vitest';
import { changeWindow, windowStatus } from './support/desktop.ts';
import { DataFolder, startProgram } from './support/program.ts';

const bounds = { x: 120, y: 90, width: 1200, height: 800 };

it('opens maximised if the player has closed it maximised, and can return to its earlier place and size', async () => {
  const data = new DataFolder();
  const first = await startProgram(data);
  await changeWindow(first, { bounds });
  await first.window.getByRole('button', { name: 'Maximize' }).click();
  await first.window.getByRole('button', { name: 'Restore' }).waitFor();
  await first.window.getByRole('button', { name: 'Close' }).click();
  await first.window.getByRole('button', { name: 'Exit' }).click();
  expect(await first.ended).toBe(0);
  expect(data.read('window-state.json')).toEqual({ bounds, isMaximized: true });

  const second = await startProgram(data);
  expect((await windowStatus(second)).state).toBe('maximized');
  await second.window.getByRole('button', { name: 'Restore' }).click();
  await expect.poll(() => windowStatus(second)).toMatchObject({ state: 'normal', bounds });
});

it('opens on a connected display if the last one is gone, in the same size', async () => {
  const data = new DataFolder();
  data.write('window-state.json', JSON.stringify({ bounds: { ...bounds, x: 2500 }, isMaximized: false }));
  const { width, height } = bounds;
  const { bounds: placed } = await windowStatus(await startProgram(data));
  expect(placed).toMatchObject({ width, height });
  expect(placed.x + width).toBeLessThanOrEqual(1920);
});
