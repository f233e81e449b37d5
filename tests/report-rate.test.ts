import { expect, it } from 'vitest';
import { controllersOf, devices, loaded } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('changes the polling rate on the overview, where a restart is asked for first', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'W4_8K']);
  const { window } = program;
  const [{ id }] = await controllersOf(program).list();
  const rate = async () => (await devices(program))[0]?.profile1?.BasicInfo?.extend?.reportRate;
  const button = (name: string) => window.getByRole('button', { name, exact: true });
  const switched = () => window.getByText('Switched').waitFor();

  await button('250Hz').click();
  await expect.poll(rate).toBe(0);
  await button('8000Hz').click();
  await window.getByRole('dialog').getByText('Reminder').waitFor();
  expect(await rate()).toBe(0);
  await Promise.all([switched(), button('Confirm Switch').click()]);
  await expect.poll(rate).toBe(5);
  await window.getByRole('dialog').waitFor({ state: 'hidden' });

  // The tile itself takes the next one. The way down needs no question.
  await window.getByRole('group', { name: 'Report Rate' }).focus();
  await Promise.all([switched(), controllersOf(program).tap(id, 'CRO')]);
  await expect.poll(rate).toBe(0);

  const reset = async () => {
    await button('Reset to default').click();
    await window.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  };
  await button('Button Test').click();
  await window.getByText('to end the test').waitFor();
  await reset();
  await expect.poll(rate).toBe(2);

  // Also for whoever leaves at once.
  await window.goBack();
  await button('250Hz').click();
  await expect.poll(rate).toBe(0);
  await reset();
  await window.evaluate(() => (location.hash = '#/W4_8K/profileInfo/sticks'));
  await expect.poll(rate).toBe(2);
});

it('opens a controller again that restarts for another polling rate, also beside others', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'W4_8K']);
  const { window } = program;
  const bench = controllersOf(program);
  const tab = (name: string) => window.getByRole('tab', { name, selected: true });
  await tab('Profile 1').waitFor();
  const [{ path }] = await bench.list();
  await bench.plugIn('V6');
  await loaded(program, 2);
  const isBack = async (name: string) => {
    await window.getByRole('dialog').getByText('Switched').waitFor();
    await tab(name).waitFor();
    expect(await window.evaluate('store.getters.getCurrentDevice.deviceId')).toBe(path);
  };
  await window.getByRole('button', { name: '8000Hz', exact: true }).click();
  await Promise.all([isBack('Profile 1'), window.getByRole('button', { name: 'Confirm Switch' }).click()]);
  await window.getByRole('dialog').waitFor({ state: 'hidden' });
  // That one has another rate.
  await Promise.all([isBack('Profile 2'), window.getByRole('tab', { name: 'Profile 2' }).click()]);
});
