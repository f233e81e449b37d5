import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { controllersOf, devices, loaded, send } from './support/controllers.ts';
import { shareProgram, type Program } from './support/program.ts';

const named = (name: string) => ({
  slot: 1,
  offset: 0,
  bytes: Buffer.from(name.padEnd(30, '\0')).toString('hex'),
});
/** The slot that each is in, and the name of its first one. */
const shown = async (program: Program) =>
  (await devices(program))
    .map(({ currentProfileIndex, profile1 }) => `${currentProfileIndex} ${profile1?.ProfileName}`)
    .sort();

it('has a controller as soon as it wakes behind its receiver, and knows what became of it in its next sleep', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('V6', { mode: 'Wireless' });
  await bench.sleep(id);
  await sleep(6000);
  expect(await program.window.getByText('loading failed').isVisible()).toBe(false);
  await bench.input(id, {});
  const [{ deviceId }] = (await loaded(program, 1)) as [DeviceRecord];

  await program.window.getByRole('button', { name: 'Sticks' }).click();
  await program.window.waitForURL(/sticks$/);
  const vibrate = (strength: number, duration: number) =>
    send(program, 'VibrationRequest', { deviceId, left: strength, right: strength, duration });
  await vibrate(9, 60_000);
  await expect.poll(() => bench.vibration(id)).toMatchObject([{ left: 9 }]);
  await bench.sleep(id);
  await sleep(1000);
  await vibrate(0, 0);
  await bench.change(id, named('Elsewhere'));
  await bench.change(id, { slot: '2' });
  await bench.input(id, {});
  await expect.poll(() => shown(program)).toEqual(['2 Elsewhere']);
  await expect.poll(async () => (await bench.vibration(id)).at(-1)).toMatchObject({ left: 0 });
  expect(program.window.url()).toMatch(/sticks$/);
});

it('knows what became of each controller while the computer slept', async () => {
  const program = await shareProgram('V6', 'V6');
  const bench = controllersOf(program);
  const [one, two] = await bench.list();
  await loaded(program, 2);
  await program.control('/sleep', {});
  await bench.change(one.id, { slot: '3' });
  await bench.change(two!.id, named('Elsewhere'));
  await expect.poll(() => shown(program)).toEqual(['1 Elsewhere', '3 Profile 1']);
});
