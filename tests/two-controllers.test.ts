import { expect, it } from 'vitest';
import { controllersOf, waitForDevices } from './support/controllers.ts';
import { shareProgram } from './support/program.ts';

it('follows only the controller whose page is open, whatever the player does with an equal one', async () => {
  const program = await shareProgram('V6');
  const { window } = program;
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  // The controller that is read first opens by itself.
  await waitForDevices(program, 1);
  const { id: twin } = await bench.plugIn('V6');
  await waitForDevices(program, 2);
  const click = (name: string) => window.getByRole('button', { name, exact: true }).first().click();

  await click('Sticks');
  await bench.input(id, { ls: { x: 1, y: 0 } });
  await window.getByText('100.00').waitFor();
  await bench.input(twin, { ls: { x: 0.02, y: 0 }, rs: { x: 0, y: 0.5 } });
  await window.waitForTimeout(100);
  await window.getByText('100.00').waitFor();
  await bench.input(id, { ls: { x: 0, y: 0 } });

  await click('Buttons');
  for (const name of ['L4', 'Advanced Settings', 'Macro', 'Start recording']) await click(name);
  const stop = window.locator('header').getByRole('button', { name: 'Stop recording' });
  await stop.waitFor();
  await bench.tap(twin, 'CIR', 'L1', 'CRO');
  await window.waitForTimeout(100);
  await stop.waitFor();
  await window.keyboard.press('Escape');
  await window.getByRole('dialog').waitFor({ state: 'hidden' });

  await click('Button Test');
  const testHint = window.getByText('to end the test');
  await testHint.waitFor();
  await bench.input(twin, { press: ['M'] });
  await window.locator('.filling').waitFor();
  await bench.unplug(twin);
  await waitForDevices(program, 1);
  await expect.poll(() => window.locator('.filling').count()).toBe(0);
  await testHint.waitFor();
});
