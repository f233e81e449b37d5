import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { controllersOf, devices } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

/** A controller's overview, which opens by itself. */
async function openOverview(model: string) {
  const program = await startProgram(new DataFolder(), ['--controllers', model]);
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const tile = (name: string) => window.getByRole('group', { name, exact: true });
  await tile('Triggers').waitFor();
  return {
    window,
    bench,
    id,
    tile,
    device: async () => (await devices(program))[0]!,
    async press(target: Locator, ...keys: string[]) {
      await target.focus();
      await bench.tap(id, ...keys);
    },
    /** The slots that the controller was told to go to. */
    slots: async () =>
      (await bench.received(id))
        .filter((report) => report.startsWith('0f07'))
        .map((report) => report.slice(4, 6)),
    isMapping: () => window.locator('.mapping').getByRole('button', { name: 'LB', exact: true }).waitFor(),
  };
}

it('maps a key on the spot, and then has the focus on it again', async () => {
  const { window, tile, press, device } = await openOverview('V6');
  const key = tile('Buttons').getByRole('button', { name: 'L4', exact: true });
  await press(key, 'CRO');
  await window.getByRole('dialog').waitFor();
  await press(window.getByRole('dialog').getByRole('button', { name: 'Y', exact: true }), 'CRO');
  await window.getByRole('dialog').waitFor({ state: 'hidden' });
  await expect.poll(() => key.evaluate((element) => element === document.activeElement)).toBe(true);
  await tile('Buttons').getByRole('img', { name: 'Y', exact: true }).first().waitFor();
  await expect.poll(async () => (await device()).profile1!.KeyProfiles!.FL1!.key.keyName).toBe('TRI');
});

it('leads to the Shift layer while X is held, and out of it again', async () => {
  const { window, bench, id, tile, isMapping, slots, device } = await openOverview('V6');
  await bench.change(id, { slot: 2 });
  await expect.poll(async () => (await device()).currentProfileIndex).toBe(2);
  await bench.tap(id, 'SQU');
  await bench.input(id, { press: ['SQU'] });
  await isMapping();
  await bench.input(id, { release: ['SQU'] });
  await window.getByText('Shift Layer').first().waitFor();
  expect(await slots()).toEqual(['05']);
  await window.keyboard.press('Escape');
  await tile('Triggers').waitFor();
  await expect.poll(slots).toEqual(['05', '02']);
  expect((await device()).currentProfileIndex).toBe(2);
});
