import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { controllersOf, devices } from './support/controllers.ts';
import { shareProgram } from './support/program.ts';

/** Plugs in a controller, whose overview then opens by itself. */
async function openOverview(model: string) {
  const program = await shareProgram(model);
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
    device: async () => (await devices(program))[0],
    async press(target: Locator, ...keys: string[]) {
      await target.focus();
      await bench.tap(id, ...keys);
    },
  };
}

it('lets the player map a key on the overview, and then returns the focus to it', async () => {
  const { window, tile, press, device } = await openOverview('V6');
  const keyIn = (container: Locator, name: string) => container.getByRole('button', { name, exact: true });
  const key = keyIn(tile('Buttons'), 'L4');
  const dialog = window.getByRole('dialog');
  await press(key, 'CRO');
  await dialog.waitFor();
  await press(keyIn(dialog, 'Y'), 'CRO');
  await dialog.waitFor({ state: 'hidden' });
  await key.and(window.locator(':focus')).waitFor();
  await expect(tile('Buttons').getByRole('img', { name: 'Y', exact: true }).count()).resolves.toBe(2);
  await expect.poll(async () => (await device())?.profile1?.KeyProfiles?.FL1?.key.keyName).toBe('TRI');
});

it('saves an edit in the selected slot, however quickly the player has switched to it', async () => {
  const { window, tile, press, device } = await openOverview('V6');
  const readSlots = async () => {
    const { profile1, profile2, profile3 } = (await device())!;
    return [profile1, profile2, profile3].map((profile) => JSON.stringify(profile));
  };
  const [first, second, third] = await readSlots();
  const mode = tile('Triggers').getByRole('button', { name: 'Fixed Mode' }).first();
  await press(mode, 'R1', 'R1');
  await window.getByRole('tab', { name: 'Profile 3', selected: true }).waitFor();
  await press(mode, 'CRO');
  await expect.poll(async () => (await readSlots())[2]).not.toBe(third);
  expect((await readSlots()).slice(0, 2)).toEqual([first, second]);
});

it('opens the Shift layer on the page of all keys, and returns to the slot when the player goes back', async () => {
  const { window, bench, id, tile, device } = await openOverview('V6');
  const slot = async () => (await device())?.currentProfileIndex;
  const switches = async () => (await bench.received(id)).filter((report) => report.startsWith('0f07'));
  const [toShift, toSecond] = ['0f0705', '0f0702'].map((start) => expect.stringMatching(`^${start}`));
  const mappingPage = () => window.waitForURL(/mapping$/);
  await bench.change(id, { slot: 2 });
  await expect.poll(slot).toBe(2);

  await bench.tap(id, 'SQU');
  await bench.input(id, { press: ['SQU'] });
  await mappingPage();
  await bench.input(id, { release: ['SQU'] });
  await expect.poll(switches).toEqual([toShift]);
  await window.keyboard.press('Escape');
  await expect.poll(switches).toEqual([toShift, toSecond]);

  // The player goes back at once, when the controller may not have switched yet.
  await tile('Buttons').getByRole('button', { name: 'Switch to Shift Layer' }).click();
  await mappingPage();
  await window.keyboard.press('Escape');
  await tile('Buttons').waitFor();
  await expect.poll(switches).toEqual([toShift, toSecond, toShift, toSecond]);
  await expect.poll(slot).toBe(2);
});

it('switches the gyro from tilting to aiming when the player picks that, and the controller keeps it', async () => {
  const { window, bench, id, tile, device } = await openOverview('P6S');
  const motion = async () => (await device())?.profile1?.Motion;
  const button = (name: string | RegExp) => window.getByRole('button', { name, exact: true });
  await tile('Motion').getByText('Motion', { exact: true }).click();
  await window.getByRole('tab', { name: 'Tilt' }).click();
  await button('Activate Method: Off').click();
  await expect.poll(motion).toMatchObject({ Aim: { activateBehavior: 0 }, Tilt: { activateBehavior: 2 } });

  await window.keyboard.press('Escape');
  await button('Activate Method: Off').click();
  await button('Output').click();
  const aiming = {
    Aim: { activateBehavior: 2, advanceMap: { outputType: 3 } },
    Tilt: { activateBehavior: 0, advanceMap: { outputType: 2 } },
  };
  await expect.poll(motion).toMatchObject(aiming);
  await expect
    .poll(() => bench.records(id))
    .toMatchObject({
      '1 MotionAdvanceConfig 0': expect.stringMatching(/^0000/),
      '1 MotionAdvanceConfig 1': expect.stringMatching(/^0102.{8}03/),
    });
  await bench.unplug(id);
  await expect.poll(device).toBeUndefined();
  await bench.plugIn('P6S');
  await button('Activate Method: Hold to turn on').waitFor();
  await expect.poll(motion).toMatchObject(aiming);
});
