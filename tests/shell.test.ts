import { expect, it } from 'vitest';
import { controllersOf, devices, plugInFaulty, send } from './support/controllers.ts';
import { shareProgram, type Program } from './support/program.ts';

/** Shows the empty list of controllers and plugs one in, whose pages then open by themselves. */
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

it('lets a player plug in a controller, rename a slot, and go back to the list', async () => {
  const { program, window, bench, id, press } = await openController('Z9CE');
  // Two quick presses switch by two slots.
  await press('R1', 'R1');
  await window.getByRole('tab', { name: 'Profile 3', selected: true }).waitFor();
  await expect.poll(async () => (await devices(program))[0]?.currentProfileIndex).toBe(3);

  const tab = window.getByRole('tab', { name: 'Profile 3' });
  await tab.hover();
  await tab.locator('.edit').click();
  await window.getByRole('dialog').getByRole('button', { name: 'Profile 3' }).click();
  // While the player types, the controller's keys do nothing in the text field.
  await window.keyboard.type('  My racing ');
  await press('CRO', 'R1');
  await window.keyboard.type('game');
  await press('CIR');
  await expect.poll(hasFocus(program, '[role=dialog] button')).toBe(true);
  // Enter opens the field again, and a second one leaves it.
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

it('keeps the focus in an open dialog when the controller is unplugged or plugged in', async () => {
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

it('tells the player that the controller restarts for another polling rate, and when it is back', async () => {
  const { program, window, path } = await openController('Z9CE');
  const propertyValue = { extend: { reportRate: 5 } };
  // Both texts disappear soon, so the test waits for them before it sends the request.
  const steps = ['Switching', 'Switched'].map((text) => window.getByRole('dialog').getByText(text).waitFor());
  await send(program, 'ProfileSectionRequest', { deviceId: path, propertyName: 'BasicInfo', propertyValue });
  await Promise.all(steps);
});

it('opens a new controller by itself, unless the player already uses another one', async () => {
  const program = await shareProgram();
  const { window } = program;
  const bench = controllersOf(program);
  const heading = (name: string) => window.getByRole('heading', { name }).waitFor();
  // So slow that the test sees the list before the controller was read.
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

it('lets the player switch to another controller of the same model by its keys alone', async () => {
  const { program, window, bench, press } = await openController('V6');
  const { path } = await bench.plugIn('V6', { mode: 'Wireless' });
  await expect.poll(async () => (await devices(program)).length).toBe(2);
  await press('CIR');
  await expect.poll(hasFocus(program, '.device-item')).toBe(true);
  await press('Up');
  await expect.poll(hasFocus(program, '.next')).toBe(true);
  await press('CRO');
  // At the last controller of a model, only the button back is left.
  await expect.poll(hasFocus(program, '.step:not(.next)')).toBe(true);
  await press('Under', 'CRO');
  await window.getByRole('tab', { name: 'Profile 1' }).waitFor();
  expect(await window.evaluate('store.getters.getCurrentDevice.deviceId')).toBe(path);
});

it('opens a controller after its first slot was read, and lets the player open the others once they are read', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  // The controller answers 70 commands, enough for the first slot, which takes about 50.
  const { id } = await plugInFaulty(program, 'P6S', { busyAfter: 70, busyReplies: 1e6 });
  await program.window.getByRole('tab', { name: 'Profile 1' }).waitFor();
  const last = program.window.getByRole('tab').nth(3);
  expect(await last.getAttribute('aria-busy')).toBe('true');
  await last.click({ force: true });
  await bench.tap(id, 'R1', 'R1', 'R1');

  // A slot that is still being read can't be renamed, even if the controller opens it.
  const dialog = program.window.getByRole('dialog', { name: 'Edit Profile' });
  await bench.tap(id, 'TRI');
  await dialog.waitFor();
  await bench.change(id, { slot: '4' });
  await dialog.waitFor({ state: 'hidden' });
  await bench.change(id, { slot: '1' });

  await bench.faults(id, {});
  await program.window.getByRole('tab', { name: 'Profile 4', selected: false }).waitFor();
  await last.click();
  await program.window.getByRole('tab', { name: 'Profile 4', selected: true }).waitFor();
});

it('keeps the selected model visible in a list that is wider than the window', async () => {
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
  const readRightEdge = () => last.evaluate((tile) => tile.getBoundingClientRect().right);
  await expect.poll(readRightEdge).toBeLessThan(1000);

  await first.focus();
  for (const key of ['ArrowUp', 'ArrowDown']) await window.keyboard.press(key);
  expect(await first.evaluate((tile) => tile === document.activeElement)).toBe(true);
});
