import { expect, it } from 'vitest';
import { controllersOf, devices, plugInFaulty, send } from './support/controllers.ts';
import { shareProgram, type Program } from './support/program.ts';

/** Starts without a controller and plugs one in, which opens by itself. */
async function openController(model: string) {
  const program = await shareProgram();
  const { window } = program;
  await window.getByText('Select controller').waitFor();
  const bench = controllersOf(program);
  const { id, path } = await bench.plugIn(model);
  await window.getByRole('tab', { name: 'Profile 1' }).waitFor();
  const press = (...keys: string[]) => bench.tap(id, ...keys);
  return { program, window, bench, id, path, press };
}

const hasFocus =
  ({ window }: Program, selector: string) =>
  () =>
    window.evaluate((name) => document.activeElement?.matches(name), selector);

it('leads a player from the cable to a named slot and back', async () => {
  const { program, window, bench, id, press } = await openController('Z9CE');
  // Each of several quick steps counts.
  await press('R1', 'R1');
  await window.getByRole('tab', { name: 'Profile 3', selected: true }).waitFor();
  await expect.poll(async () => (await devices(program))[0]?.currentProfileIndex).toBe(3);

  const tab = window.getByRole('tab', { name: 'Profile 3' });
  await tab.hover();
  await tab.locator('.edit').click();
  await window.getByRole('dialog').getByRole('button', { name: 'Profile 3' }).click();
  // The controller's keys stay out of the field.
  await window.keyboard.type('  My racing ');
  await press('CRO', 'R1');
  await window.keyboard.type('game');
  await press('CIR');
  await expect.poll(hasFocus(program, '[role=dialog] button')).toBe(true);
  // Into the field again at once, and out of it.
  for (const place of ['input', 'button']) {
    await window.keyboard.press('Enter');
    await expect.poll(hasFocus(program, `[role=dialog] ${place}`)).toBe(true);
  }
  const name = async () => (await bench.image(id, 3)).subarray(0, 15).toString();
  await expect.poll(name).toBe('My racing game\0');

  await press('CIR');
  await window.getByRole('tab', { name: 'My racing game', selected: true }).waitFor();
  await press('CIR');
  await window.getByText('Connected').waitFor();
  await bench.unplug(id);
  await window.getByText('Select controller').waitFor();
});

it('keeps the focus in an open dialog, whatever happens to the controller behind it', async () => {
  const { program, window, bench, id } = await openController('V6');
  await window.getByRole('button', { name: 'Reset' }).click();
  await window.getByRole('dialog').waitFor();
  await bench.unplug(id);
  await window.getByRole('dialog').waitFor({ state: 'hidden' });

  await window.getByRole('button', { name: 'Settings' }).click();
  await bench.plugIn('V6');
  await window.getByRole('main').getByRole('button', { name: 'Sticks' }).waitFor();
  await expect.poll(hasFocus(program, '[role=dialog] *')).toBe(true);
  await window.keyboard.press('Escape');
  await expect.poll(hasFocus(program, '[aria-label=Settings]')).toBe(true);
});

it('waits for a controller that restarts for another polling rate', async () => {
  const { program, window, path } = await openController('Z9CE');
  const propertyValue = { extend: { reportRate: 5 } };
  // Neither stays for long.
  const steps = ['Switching', 'Switched'].map((text) => window.getByRole('dialog').getByText(text).waitFor());
  await send(program, 'ProfileSectionRequest', { deviceId: path, propertyName: 'BasicInfo', propertyValue });
  await Promise.all(steps);
});

it('shows the controller that arrives, and keeps to the one that the player is at', async () => {
  const program = await shareProgram();
  const { window } = program;
  const bench = controllersOf(program);
  const heading = (name: string) => window.getByRole('heading', { name }).waitFor();
  // So slow that the list is seen before it has been read.
  const { id } = await plugInFaulty(program, 'W4_8K', { delayMs: 150 });
  await heading('W4 8K');
  expect(await devices(program)).toEqual([]);
  await bench.faults(id, {});
  await window.getByRole('tab', { name: 'Profile 1' }).waitFor();
  await bench.plugIn('V6');
  await expect.poll(async () => (await devices(program)).length).toBe(2);
  await window.keyboard.press('Escape');
  await heading('W4 8K');
});

it('leads from one controller to another of its model, by keys alone', async () => {
  const { program, window, bench, press } = await openController('V6');
  const { path } = await bench.plugIn('V6', { mode: 'Wireless' });
  await expect.poll(async () => (await devices(program)).length).toBe(2);
  await press('CIR');
  await expect.poll(hasFocus(program, '.device-item')).toBe(true);
  await press('Up');
  await expect.poll(hasFocus(program, '.next')).toBe(true);
  await press('CRO');
  // Only the way back is left.
  await expect.poll(hasFocus(program, '.step:not(.next)')).toBe(true);
  await press('Under', 'CRO');
  await window.getByRole('tab', { name: 'Profile 1' }).waitFor();
  expect(await window.evaluate('store.getters.getCurrentDevice.deviceId')).toBe(path);
});

it('opens a controller of which it has read one slot, and leads to the others once they are read', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  // One slot takes some 50 commands.
  const { id } = await plugInFaulty(program, 'P6S', { busyAfter: 70, busyReplies: 1e6 });
  await program.window.getByRole('tab', { name: 'Profile 1' }).waitFor();
  const last = program.window.getByRole('tab').nth(3);
  expect(await last.getAttribute('aria-busy')).toBe('true');
  await last.click({ force: true });
  await bench.tap(id, 'R1', 'R1', 'R1');
  await bench.faults(id, {});
  await program.window.getByRole('tab', { name: 'Profile 4', selected: false }).waitFor();
  await last.click();
  await program.window.getByRole('tab', { name: 'Profile 4', selected: true }).waitFor();
});

it('keeps to the chosen model in a list that is wider than the window', async () => {
  const program = await shareProgram();
  const { window } = program;
  await window.setViewportSize({ width: 1600, height: 900 });
  const models = ['Z9CE', 'V7', 'P6S', 'H5ProCE', 'W4_8K', 'Z9XS'];
  await window.evaluate(`void store.dispatch('addConnectedProductTypes', ${JSON.stringify(models)})`);
  const first = window.getByRole('button', { name: 'VORLANE 2' });
  const last = window.getByRole('button', { name: 'Z9XS' });
  await last.focus();
  await window.getByRole('button', { name: 'Settings' }).focus();
  await window.setViewportSize({ width: 1000, height: 700 });
  const edge = () => last.evaluate((tile) => tile.getBoundingClientRect().right);
  await expect.poll(edge).toBeLessThan(1000);

  await first.focus();
  for (const key of ['ArrowUp', 'ArrowDown']) await window.keyboard.press(key);
  expect(await first.evaluate((tile) => tile === document.activeElement)).toBe(true);
});
