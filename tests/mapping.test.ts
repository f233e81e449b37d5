import { expect, it } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { controllersOf, devices } from './support/controllers.ts';
import { shareProgram } from './support/program.ts';

async function openMapping(model = 'V6') {
  const program = await shareProgram(model);
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await window.getByRole('button', { name: 'Buttons' }).click();
  const cell = (key: string) => window.locator('.mapping').getByRole('button', { name: key, exact: true });
  await cell('LB').waitFor();
  const stored = async (slot = 1) =>
    profileResolverV6.fromBytes([...(await bench.image(id, slot))]) as Profile;
  return {
    window,
    /** The open profile, as the controller was found to hold it. */
    profile: async () => (await devices(program))[0]!.profile1,
    cell,
    pick: (key: string) => window.getByRole('dialog').getByRole('button', { name: key, exact: true }).click(),
    switchTo: (slot: string) => bench.change(id, { slot }),
    record: (name: string) => window.locator('header').getByRole('button', { name }),
    press: (...keys: string[]) => bench.tap(id, ...keys),
    pressTwice: (key: string) => bench.input(id, { tap: [key, key] }),
    steps: async (key: string) => (await stored()).KeyProfiles[key]!.macro!.steps,
    /** What the controller has in place of its keys. */
    mapped: async (slot = 1) => {
      const { KeyProfiles } = await stored(slot);
      const mapped = Object.entries(KeyProfiles).filter(([, { key }]) => key.mapKeys.length);
      return Object.fromEntries(mapped.map(([name, { key }]) => [name, key.mapKeys.join(' ')]));
    },
    focused: () => window.evaluate(() => document.activeElement?.ariaLabel),
  };
}

it('gives keys a new meaning by mouse, keyboard and controller', async () => {
  const { window, cell, pick, press, pressTwice, mapped, focused } = await openMapping();
  await cell('LB').click();
  await pick('Shift');
  await cell('RB').click();
  await pick('Advanced Settings');
  await pick('Keyboard');
  await pick('KB_Q');
  await expect.poll(mapped).toEqual({ L1: 'Shift', R1: 'KB_Q' });

  await cell('RT').focus();
  for (const key of ['Enter', 'ArrowLeft', 'Enter']) await window.keyboard.press(key);
  await expect.poll(focused).toBe('RT');
  // Down to Y, into its dialog, and to X.
  await press('Under', 'Under', 'CRO');
  await window.getByRole('dialog').waitFor();
  await press('Left', 'CRO');
  await expect.poll(mapped).toEqual({ L1: 'Shift', R1: 'KB_Q', R2: 'L2', TRI: 'SQU' });
  await expect.poll(focused).toBe('Y');

  // The second press is not for the key that the dialog begins with.
  await pressTwice('CRO');
  await window.getByRole('dialog').waitFor();
  await press('CIR');
  await window.getByRole('dialog').waitFor({ state: 'hidden' });
  expect(await mapped()).toHaveProperty('TRI', 'SQU');
  await window.getByRole('button', { name: 'Reset to default' }).click();
  await pick('Confirm');
  await expect.poll(mapped).toEqual({});
});

it('marks the line of the key that has the focus, wherever the mouse rests or has passed', async () => {
  const { window, cell } = await openMapping();
  const line = () => window.locator('.lines.focused path').last().getAttribute('d');
  await cell('LB').hover();
  const pointedAt = await line();
  await cell('RT').focus();
  await expect.poll(line).not.toBe(pointedAt);
  const focused = await line();
  await cell('RB').hover();
  await expect.poll(line).not.toBe(focused);
  await window.mouse.move(500, 680);
  await expect.poll(line).toBe(focused);
});

it('loses no edit, and puts none on another key or into another slot', async () => {
  const { window, cell, pick, switchTo, mapped } = await openMapping();
  await cell('LB').click();
  await pick('A');
  await cell('RB').click();
  await pick('Advanced Settings');
  await window.getByText('Map multiple').click();
  await pick('B');
  // What was open goes with its slot.
  const dialogs = window.getByRole('dialog');
  await switchTo('2');
  await expect.poll(() => dialogs.count()).toBe(0);
  await cell('L4').click();
  await pick('Y');
  await expect.poll(() => mapped(1)).toEqual({ L1: 'CRO', R1: 'CIR' });
  await expect.poll(() => mapped(2)).toEqual({ FL1: 'TRI' });

  await cell('R4').click();
  for (const name of ['Advanced Settings', 'Macro', 'Add']) await pick(name);
  await expect.poll(() => dialogs.count()).toBe(2);
  await switchTo('1');
  await expect.poll(() => dialogs.count()).toBe(0);
  await window.getByRole('button', { name: 'Reset to default' }).click();
  await dialogs.waitFor();
  await switchTo('2');
  await expect.poll(() => dialogs.count()).toBe(0);
});

it('goes by the printed keys in a dialog over the button test', async () => {
  const { window, cell, pick, press, profile } = await openMapping('Z9CE');
  await cell('A').click();
  await pick('B');
  await cell('B').click();
  await pick('A');
  const targets = async () => {
    const { CRO, CIR } = (await profile())!.KeyProfiles!;
    return [CRO!.key.mapKeys, CIR!.key.mapKeys].flat();
  };
  await expect.poll(targets).toEqual(['CIR', 'CRO']);
  await window.getByRole('button', { name: 'Button Test' }).click();
  const dialog = window.getByRole('dialog');
  const answerBy = async (key: string) => {
    await window.getByRole('button', { name: 'Reset to default' }).click();
    await dialog.getByRole('button', { name: 'Confirm', exact: true }).focus();
    // A press that comes at once is not meant for it.
    await window.waitForTimeout(500);
    await press(key);
    await dialog.waitFor({ state: 'hidden' });
  };
  await answerBy('CIR');
  await window.waitForTimeout(500);
  expect(await targets()).toEqual(['CIR', 'CRO']);
  await answerBy('CRO');
  await expect.poll(targets).toEqual([]);
});

it('records a macro in which no press acts on the window, and takes it to another key', async () => {
  const { window, cell, pick, record, press, steps } = await openMapping();
  const openMacro = async (key: string) => {
    await cell(key).click();
    for (const name of ['Advanced Settings', 'Macro']) await pick(name);
  };
  await openMacro('L4');
  await record('Start recording').focus();
  await press('CRO');
  await record('Stop recording').waitFor();
  await press('Right', 'CRO', 'CIR', 'FL1');
  await record('Start recording').waitFor();
  const keys = async () => (await steps('FL1')).map(({ key }) => key);
  await expect.poll(keys).toEqual(['Right', 'CRO', 'CIR']);

  const firstHold = window.locator('.bar').first().getByRole('textbox');
  await firstHold.fill('250');
  await pick('Copy');
  await firstHold.fill('350');
  // Out of the field, and then out of the dialog.
  for (const key of ['Escape', 'Escape']) await window.keyboard.press(key);
  await openMacro('R4');
  await pick('Paste');
  await expect.poll(async () => (await steps('FR1'))[0]).toMatchObject({ key: 'Right', hold: 250 });
  expect((await steps('FL1'))[0]).toMatchObject({ key: 'Right', hold: 350 });
  expect(await keys()).toHaveLength(3);
});

it.each(['V6', 'P6S'])(
  'lets a key that is picked on a %s count, though a recording went on',
  async (model) => {
    const { window, cell, pick, record, press, profile } = await openMapping(model);
    await cell('L4').click();
    for (const name of ['Advanced Settings', 'Macro']) await pick(name);
    await record('Start recording').click();
    await record('Stop recording').waitFor();
    await press('CRO', 'CIR');
    for (const name of ['Keyboard', 'KB_Q']) await pick(name);
    const FL1 = { key: { mapKeys: ['KB_Q'] }, macro: { steps: [] } };
    await expect.poll(profile).toMatchObject({ KeyProfiles: { FL1 } });
    // Its steps come late.
    await window.getByText('synced from device').waitFor();
    await expect.poll(profile).toMatchObject({ KeyProfiles: { FL1 } });
  },
);

it.each([
  [
    'W4_8K',
    (on: boolean) => ({
      BasicInfo: { extend: { shiftEnable: on, shiftValue: Number(on), dpadDiagonalLockEnable: on } },
    }),
  ],
  ['P6S', (on: boolean) => ({ DPad: { swapDPad2LS: on, dpadDiagonalLockEnable: on } })],
])('sets how a %s opens its Shift layer, and what its D-pad does', async (model, dPad) => {
  const { window, cell, pick, profile } = await openMapping(model);
  await cell('LB').click();
  await pick('Shift');
  await cell('Shift Layer Settings').click();
  await pick('Hold to activate');
  await pick('Close');
  for (const name of ['Swap Left Stick and D-pad', 'D-Pad Diagonal Lock'])
    await window.getByRole('switch', { name }).click();
  const L1 = { key: { mapKeys: ['Shift'], toggleOnPress: true } };
  await expect.poll(profile).toMatchObject({ KeyProfiles: { L1 }, ...dPad(true) });

  await window.getByRole('button', { name: 'Reset to default' }).click();
  await pick('Confirm');
  await expect.poll(profile).toMatchObject({ KeyProfiles: { L1: { key: { mapKeys: [] } } }, ...dPad(false) });
});

it('walks along the back keys', async () => {
  const { window, cell, focused } = await openMapping('W4_8K');
  await cell('L6').focus();
  const way = [];
  for (let step = 0; step < 3; step++) {
    way.push(await focused());
    await window.keyboard.press('ArrowUp');
  }
  expect(way).toEqual(['L6', 'L5', 'L4']);
});
