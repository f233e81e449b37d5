import { expect, it } from 'vitest';
import { controllersOf, devices, waitForDevices } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('lets the player change the polling rate on the overview, and asks first if the controller must restart', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'W4_8K']);
  const { window } = program;
  const [{ id }] = await controllersOf(program).list();
  const rate = async () => (await devices(program))[0]?.profile1?.BasicInfo?.extend?.reportRate;
  const button = (name: string) => window.getByRole('button', { name, exact: true });
  const waitForSwitch = () => window.getByText('Switched').waitFor();

  await button('250Hz').click();
  await expect.poll(rate).toBe(0);
  await button('8000Hz').click();
  await window.getByRole('dialog').getByText('Reminder').waitFor();
  expect(await rate()).toBe(0);
  await Promise.all([waitForSwitch(), button('Confirm Switch').click()]);
  await expect.poll(rate).toBe(5);
  await window.getByRole('dialog').waitFor({ state: 'hidden' });

  // A press on the tile picks the next rate. A lower one needs no question.
  await window.getByRole('group', { name: 'Report Rate' }).focus();
  await Promise.all([waitForSwitch(), controllersOf(program).tap(id, 'CRO')]);
  await expect.poll(rate).toBe(0);

  const reset = async () => {
    await button('Reset to default').click();
    await window.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  };
  await button('Button Test').click();
  await window.getByText('to end the test').waitFor();
  await reset();
  await expect.poll(rate).toBe(2);

  // The reset and the edits also work if the player leaves the page at once.
  await window.goBack();
  await button('250Hz').click();
  await expect.poll(rate).toBe(0);
  await reset();
  await window.evaluate(() => (location.hash = '#/W4_8K/profileInfo/sticks'));
  await expect.poll(rate).toBe(2);
});

it('opens the same controller again after it has restarted for another polling rate, even if there are others', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'W4_8K']);
  const { window } = program;
  const bench = controllersOf(program);
  const tab = (name: string) => window.getByRole('tab', { name, selected: true });
  await tab('Profile 1').waitFor();
  const [{ path }] = await bench.list();
  await bench.plugIn('V6');
  await waitForDevices(program, 2);
  const waitForReturn = async (name: string) => {
    await window.getByRole('dialog').getByText('Switched').waitFor();
    await tab(name).waitFor();
    expect(await window.evaluate('store.getters.getCurrentDevice.deviceId')).toBe(path);
    await window.getByRole('dialog').waitFor({ state: 'hidden' });
  };
  await window.getByRole('button', { name: '8000Hz', exact: true }).click();
  await Promise.all([
    waitForReturn('Profile 1'),
    window.getByRole('button', { name: 'Confirm Switch' }).click(),
  ]);
  // The second slot has another rate, so the controller restarts again.
  await Promise.all([waitForReturn('Profile 2'), window.getByRole('tab', { name: 'Profile 2' }).click()]);
  await Promise.all([waitForReturn('Profile 1'), window.getByRole('tab', { name: 'Profile 1' }).click()]);

  // The reset button, which has the focus, vanishes while the controller restarts.
  await window.getByRole('button', { name: 'Reset to default' }).click();
  await Promise.all([waitForReturn('Profile 1'), window.getByRole('button', { name: 'Confirm' }).click()]);
  await window.locator('main :focus').waitFor();
});
