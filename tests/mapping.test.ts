import { expect, it, onTestFinished } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { controllersOf, devices } from './support/controllers.ts';
import { shareProgram } from './support/program.ts';

/** Plugs in a controller and opens its page for all keys. */
async function openMapping(model = 'V6') {
  const program = await shareProgram(model);
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await window.getByRole('button', { name: 'Buttons' }).click();
  const keyButton = (key: string) =>
    window.locator('.mapping').getByRole('button', { name: key, exact: true });
  await keyButton('LB').waitFor();
  const stored = async (slot = 1) =>
    profileResolverV6.fromBytes([...(await bench.image(id, slot))]) as Profile;
  return {
    window,
    /** The first profile, as the page has it from the controller. */
    profile: async () => (await devices(program))[0]!.profile1,
    keyButton,
    pick: (key: string) => window.getByRole('dialog').getByRole('button', { name: key, exact: true }).click(),
    switchTo: (slot: string) => bench.change(id, { slot }),
    record: (name: string) => window.locator('header').getByRole('button', { name }),
    press: (...keys: string[]) => bench.tap(id, ...keys),
    pressTwice: (key: string) => bench.input(id, { tap: [key, key] }),
    readMacroSteps: async (key: string) => (await stored()).KeyProfiles[key]!.macro!.steps,
    /** The targets of all mapped keys, as the controller stores them. */
    readMappings: async (slot = 1) => {
      const { KeyProfiles } = await stored(slot);
      const mappedKeys = Object.entries(KeyProfiles).filter(([, { key }]) => key.mapKeys.length);
      return Object.fromEntries(mappedKeys.map(([name, { key }]) => [name, key.mapKeys.join(' ')]));
    },
    focused: () => window.evaluate(() => document.activeElement?.ariaLabel),
  };
}

it('lets the player map keys by mouse, keyboard and controller', async () => {
  const { window, keyButton, pick, press, pressTwice, readMappings, focused } = await openMapping();
  await keyButton('LB').click();
  await pick('Shift');
  await keyButton('RB').click();
  await pick('Advanced Settings');
  await pick('Keyboard');
  await pick('KB_Q');
  await expect.poll(readMappings).toEqual({ L1: 'Shift', R1: 'KB_Q' });

  await keyButton('RT').focus();
  for (const key of ['Enter', 'ArrowLeft', 'Enter']) await window.keyboard.press(key);
  await expect.poll(focused).toBe('RT');
  // Moves down to Y, opens its dialog, and picks X there.
  await press('Under', 'Under', 'CRO');
  await window.getByRole('dialog').waitFor();
  await press('Left', 'CRO');
  await expect.poll(readMappings).toEqual({ L1: 'Shift', R1: 'KB_Q', R2: 'L2', TRI: 'SQU' });
  await expect.poll(focused).toBe('Y');

  // The second press must not pick the key that has the focus in the new dialog.
  await pressTwice('CRO');
  await window.getByRole('dialog').waitFor();
  await press('CIR');
  await window.getByRole('dialog').waitFor({ state: 'hidden' });
  expect(await readMappings()).toHaveProperty('TRI', 'SQU');
  await window.getByRole('button', { name: 'Reset to default' }).click();
  await pick('Confirm');
  await expect.poll(readMappings).toEqual({});
});

it('highlights the line to the key that the player has just focused or points at', async () => {
  const { window, keyButton } = await openMapping();
  const readLine = () => window.locator('.lines.focused path').last().getAttribute('d');
  await keyButton('LB').hover();
  const pointedAt = await readLine();
  await keyButton('RT').focus();
  await window.keyboard.press('ArrowDown');
  await expect.poll(readLine).not.toBe(pointedAt);
  const focused = await readLine();
  await keyButton('A').hover();
  await expect.poll(readLine).not.toBe(focused);
  // The dialog returns the focus to the key. That isn't shown while the player uses the mouse.
  await keyButton('A').click();
  await window.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await window.mouse.move(500, 680);
  await expect.poll(() => window.locator('.lines.focused path').count()).toBe(0);
});

it('saves every mapping on the key and in the slot for which the player has picked it', async () => {
  const { window, keyButton, pick, switchTo, readMappings } = await openMapping();
  await keyButton('LB').click();
  await pick('A');
  await keyButton('RB').click();
  await pick('Advanced Settings');
  await window.getByText('Map multiple').click();
  await pick('B');
  // When the slot changes, its open dialogs close.
  const dialogs = window.getByRole('dialog');
  await switchTo('2');
  await expect.poll(() => dialogs.count()).toBe(0);
  await keyButton('L4').click();
  await pick('Y');
  await expect.poll(() => readMappings(1)).toEqual({ L1: 'CRO', R1: 'CIR' });
  await expect.poll(() => readMappings(2)).toEqual({ FL1: 'TRI' });

  await keyButton('R4').click();
  for (const name of ['Advanced Settings', 'Macro', 'Add']) await pick(name);
  await expect.poll(() => dialogs.count()).toBe(2);
  await switchTo('1');
  await expect.poll(() => dialogs.count()).toBe(0);
  await window.getByRole('button', { name: 'Reset to default' }).click();
  await dialogs.waitFor();
  await switchTo('2');
  await expect.poll(() => dialogs.count()).toBe(0);
});

it('uses the printed keys, not their mappings, to answer a dialog over the button test', async () => {
  const { window, keyButton, pick, press, profile } = await openMapping('Z9CE');
  await keyButton('A').click();
  await pick('B');
  await keyButton('B').click();
  await pick('A');
  const readTargets = async () => {
    const { CRO, CIR } = (await profile())!.KeyProfiles!;
    return [CRO!.key.mapKeys, CIR!.key.mapKeys].flat();
  };
  await expect.poll(readTargets).toEqual(['CIR', 'CRO']);
  await window.getByRole('button', { name: 'Button Test' }).click();
  const dialog = window.getByRole('dialog');
  const answerBy = async (key: string) => {
    await window.getByRole('button', { name: 'Reset to default' }).click();
    await dialog.getByRole('button', { name: 'Confirm', exact: true }).focus();
    // A dialog ignores presses that come too soon after it has opened.
    await window.waitForTimeout(500);
    await press(key);
    await dialog.waitFor({ state: 'hidden' });
  };
  await answerBy('CIR');
  await window.waitForTimeout(500);
  expect(await readTargets()).toEqual(['CIR', 'CRO']);
  await answerBy('CRO');
  await expect.poll(readTargets).toEqual([]);
});

it('records a macro while its presses do nothing in the window, and copies it to another key', async () => {
  const { window, keyButton, pick, record, press, readMacroSteps } = await openMapping();
  const openMacro = async (key: string) => {
    await keyButton(key).click();
    for (const name of ['Advanced Settings', 'Macro']) await pick(name);
  };
  await openMacro('L4');
  await record('Start recording').focus();
  await press('CRO');
  await record('Stop recording').waitFor();
  await press('Right', 'CRO', 'CIR', 'FL1');
  await record('Start recording').waitFor();
  const recordedKeys = async () => (await readMacroSteps('FL1')).map(({ key }) => key);
  await expect.poll(recordedKeys).toEqual(['Right', 'CRO', 'CIR']);

  const firstHold = window.locator('.bar').first().getByRole('textbox');
  await firstHold.fill('250');
  await pick('Copy');
  await firstHold.fill('350');
  // The first press leaves the field, the second one closes the dialog.
  for (const key of ['Escape', 'Escape']) await window.keyboard.press(key);
  await openMacro('R4');
  await pick('Paste');
  await expect.poll(async () => (await readMacroSteps('FR1'))[0]).toMatchObject({ key: 'Right', hold: 250 });
  expect((await readMacroSteps('FL1'))[0]).toMatchObject({ key: 'Right', hold: 350 });
  expect(await recordedKeys()).toHaveLength(3);
});

it.each(['V6', 'P6S'])(
  'maps the key that the player picks on a %s, even while a macro is being recorded',
  async (model) => {
    const { window, keyButton, pick, record, press, profile } = await openMapping(model);
    await keyButton('L4').click();
    for (const name of ['Advanced Settings', 'Macro']) await pick(name);
    await record('Start recording').click();
    await record('Stop recording').waitFor();
    await press('CRO', 'CIR');
    for (const name of ['Keyboard', 'KB_Q']) await pick(name);
    const FL1 = { key: { mapKeys: ['KB_Q'] }, macro: { steps: [] } };
    await expect.poll(profile).toMatchObject({ KeyProfiles: { FL1 } });
    // The recorded steps arrive later, and must not replace the mapping.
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
])('lets the player set how a %s opens its Shift layer, and what its D-pad does', async (model, dPad) => {
  const { window, keyButton, pick, profile } = await openMapping(model);
  await keyButton('LB').click();
  await pick('Shift');
  await keyButton('Shift Layer Settings').click();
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

it('moves the focus from the middle of the top row to the back keys, and along these in their order', async () => {
  const { window, keyButton, focused } = await openMapping('W4_8K');
  await keyButton('Screenshot').focus();
  const focusedKeys = [];
  for (const arrow of ['ArrowDown', 'ArrowUp', 'ArrowUp']) {
    await window.keyboard.press(arrow);
    focusedKeys.push(await focused());
  }
  expect(focusedKeys).toEqual(['L6', 'L5', 'L4']);
});

it('draws the lines to the keys without blurring them', async () => {
  const { window, keyButton } = await openMapping('Z8MPro');
  onTestFinished(() => window.setViewportSize({ width: 1000, height: 700 }));
  await window.setViewportSize({ width: 1280, height: 800 });
  /** How bright each pixel is in a column across the line of a key, without the background. */
  const readPixels = async (key: string): Promise<number[]> => {
    const { x, y, width, height } = (await keyButton(key).boundingBox())!;
    const clip = { x: Math.round(x + width + 40), y: Math.round(y + height / 2) - 4, width: 1, height: 9 };
    // Tests make the page invisible, as it's faster then.
    const style = 'body { opacity: 1 !important }';
    const png = (await window.screenshot({ clip, style })).toString('base64');
    return window.evaluate(async (text) => {
      const bytes = Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
      const context = new OffscreenCanvas(1, 9).getContext('2d')!;
      context.drawImage(await createImageBitmap(new Blob([bytes])), 0, 0);
      const reds = [...context.getImageData(0, 0, 1, 9).data].filter((_, index) => index % 4 === 0);
      return reds.map((red) => red - reds[0]!);
    }, png);
  };
  for (const key of ['LT', 'LB', 'LSB']) {
    const isLinePixel = (brightness: number): boolean => brightness > 10;
    await expect.poll(async () => (await readPixels(key)).filter(isLinePixel).length).toBe(1);
  }
});
