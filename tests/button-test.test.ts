import { expect, it } from 'vitest';
import { controllersOf, send } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('shows the player every press in the button test, and ends the test mode of the controller afterwards', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  /** Whether the controller is in its test mode, by the last command that it received for that. */
  const isInTestMode = async () =>
    (await bench.received(id)).findLast((report) => report.startsWith('0ff2'))?.startsWith('0ff201');

  const openTest = async () => {
    await window.getByRole('button', { name: 'Button Test' }).click();
    await window.getByText('to end the test').waitFor();
    await expect.poll(isInTestMode).toBe(true);
  };
  // The player already holds these controls when the page opens.
  await bench.input(id, { press: ['FL1'], LeftTrigger: 128 });
  await openTest();
  await window.getByText('50%').waitFor();
  await window.getByRole('img', { name: 'L4' }).waitFor();
  // Two presses within one frame are counted as two.
  await bench.input(id, { tap: ['CRO', 'CRO'] });
  await window.getByRole('listitem').getByText('2').waitFor();

  await bench.input(id, { press: ['M'] });
  await window.getByRole('button', { name: 'Triggers' }).waitFor();
  await expect.poll(isInTestMode).toBe(false);
  await bench.input(id, { release: ['M'] });

  await openTest();
  await window.goBack();
  await expect.poll(isInTestMode).toBe(false);

  await openTest();
  const lit = window.locator('text.lit');
  await expect.poll(() => lit.count()).toBe(1);
  await program.control('/desktop/window', { state: 'minimized' });
  await expect.poll(isInTestMode).toBe(false);
  // A minimised page receives no input, so it must learn of this change when it is visible again.
  await bench.input(id, { release: ['FL1'], press: ['FR1'] });
  await program.control('/desktop/window', { state: 'normal' });
  await expect.poll(isInTestMode).toBe(true);
  await expect.poll(() => lit.allTextContents()).toEqual(['R4']);
  expect(await window.getByRole('listitem').getByText('2').count()).toBe(0);
});

it('obeys B and Options, even if the player has mapped them to X', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'P6S']);
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id, path }] = await bench.list();
  await window.getByRole('button', { name: 'Button Test' }).click();
  const toX = { key: { keyType: 'Mapped', keyName: 'SQU', mapKeys: ['SQU'] } };
  await send(program, 'ProfileSectionRequest', {
    deviceId: path,
    properties: { KeyProfiles: { CIR: toX, Sta: toX } },
  });

  await bench.input(id, { press: ['M', 'Sta'] });
  await window.getByRole('dialog').waitFor();
  await bench.input(id, { release: ['M', 'Sta'] });
  await window.keyboard.press('Escape');
  await bench.input(id, { press: ['CIR'] });
  await window.getByText('to end the test').waitFor({ state: 'detached' });
});

it('calibrates both sticks while the player rotates them', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'H5ProCE']);
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  for (const name of ['Button Test', /to calibrate/, 'Stick Calibration', 'Next'])
    await window.getByRole('button', { name }).click();
  await window.getByText('Please rotate both sticks').waitFor();
  const ticks = window.getByRole('dialog').locator('.solid');
  expect(await ticks.count()).toBe(0);
  await bench.input(id, { circle: true });
  await window.getByText('Success!').waitFor();
  expect(await ticks.count()).toBe(2);
});
