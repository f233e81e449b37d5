import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { controllersOf, devices, waitForDevices, send } from './support/controllers.ts';
import { shareProgram, type Program } from './support/program.ts';

/** A change on the controller that gives the first slot this name. */
const renameSlot1 = (name: string) => ({
  slot: 1,
  offset: 0,
  bytes: Buffer.from(name.padEnd(30, '\0')).toString('hex'),
});
/** Of each device, the open slot and the name of the first one. */
const shownSlots = async (program: Program) =>
  (await devices(program))
    .map(({ currentProfileIndex, profile1 }) => `${currentProfileIndex} ${profile1?.ProfileName}`)
    .sort();

it('shows a wireless controller as soon as it wakes up, and later also what was changed on it while it slept', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('V6', { mode: 'Wireless' });
  await bench.sleep(id);
  await sleep(6000);
  expect(await program.window.getByText('loading failed').isVisible()).toBe(false);
  await bench.input(id, {});
  const [{ deviceId }] = (await waitForDevices(program, 1)) as [DeviceRecord];

  await program.window.getByRole('button', { name: 'Sticks' }).click();
  await program.window.waitForURL(/sticks$/);
  const vibrate = (strength: number, duration: number) =>
    send(program, 'VibrationRequest', { deviceId, left: strength, right: strength, duration });
  await vibrate(9, 60_000);
  await expect.poll(() => bench.vibration(id)).toMatchObject([{ left: 9 }]);
  await bench.sleep(id);
  await sleep(1000);
  await vibrate(0, 0);
  await bench.change(id, renameSlot1('Elsewhere'));
  await bench.change(id, { slot: '2' });
  await bench.input(id, {});
  await expect.poll(() => shownSlots(program)).toEqual(['2 Elsewhere']);
  await expect.poll(async () => (await bench.vibration(id)).at(-1)).toMatchObject({ left: 0 });
  expect(program.window.url()).toMatch(/sticks$/);
});

it('shows what was changed on each controller while the computer slept', async () => {
  const program = await shareProgram('V6', 'V6');
  const bench = controllersOf(program);
  const [first, second] = await bench.list();
  await waitForDevices(program, 2);
  await program.control('/sleep', {});
  await bench.change(first.id, { slot: '3' });
  await bench.change(second!.id, renameSlot1('Elsewhere'));
  await expect.poll(() => shownSlots(program)).toEqual(['1 Elsewhere', '3 Profile 1']);
});

it('opens the last page again when the computer has slept, even if another controller is back sooner', async () => {
  const program = await shareProgram('P6S');
  const { window } = program;
  const bench = controllersOf(program);
  await window.waitForURL(/P6S/);
  await bench.plugIn('Z9Pro');
  await waitForDevices(program, 2);
  await window.evaluate(() => (location.hash = '#/'));
  await window.getByRole('button', { name: 'Skorvath Pro' }).click();
  await window.getByRole('button', { name: 'Sticks' }).click();
  await window.waitForURL(/Z9Pro.*sticks$/);

  await program.control('/sleep', {});
  await window.waitForURL(/#\/$/);
  await window.waitForURL(/Z9Pro.*sticks$/);

  await waitForDevices(program, 2);
  const unplugAll = async () => {
    for (const { id } of await bench.list()) await bench.unplug(id);
    await waitForDevices(program, 0);
  };
  await unplugAll();
  await bench.plugIn('P6S');
  await waitForDevices(program, 1);
  await bench.plugIn('Z9Pro');
  await window.waitForURL(/Z9Pro.*sticks$/);

  // A controller that wasn't connected just before opens at once, and so does the one that it had replaced.
  for (const model of ['Z8M2', 'P6S']) {
    await unplugAll();
    await bench.plugIn(model);
    await window.waitForURL(new RegExp(model));
  }
});

it.each(['V6', 'H5ProCE', 'W4_8K'])(
  'resets also what was changed on a %s while it slept, however soon after it wakes up',
  async (model) => {
    const program = await shareProgram();
    const bench = controllersOf(program);
    const { id } = await bench.plugIn(model, { mode: 'Wireless' });
    const [{ deviceId }] = (await waitForDevices(program, 1)) as [DeviceRecord];
    const image = () => bench.image(id, 1);
    const reset = () => send(program, 'ProfileResetRequest', { deviceId, profileIndex: 1 });
    const initialImage = await image();
    await reset();
    // The reset takes several reports.
    await sleep(2000);
    const resetImage = await image();
    const position = resetImage.findIndex((byte, index) => byte !== initialImage[index]);
    await bench.sleep(id);
    await sleep(1000);
    const bytes = initialImage.subarray(position, position + 1).toString('hex');
    await bench.change(id, { slot: 1, offset: position, bytes });
    // Maps the first key to another one. After a reset, no key is mapped.
    await bench.change(id, { slot: 1, offset: 66, bytes: '0105' });
    expect(await image()).not.toEqual(resetImage);
    await bench.input(id, {});
    await reset();
    await expect.poll(image).toEqual(resetImage);
  },
);
