import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { controllersOf, devices, loaded, send } from './support/controllers.ts';
import { DataFolder, shareProgram, startProgram, type Program } from './support/program.ts';

const named = (name: string) => ({
  slot: 1,
  offset: 0,
  bytes: Buffer.from(name.padEnd(30, '\0')).toString('hex'),
});

const url = ({ window }: Program): string => window.url();
const isTold = ({ window }: Program): Promise<boolean> => window.getByText('loading failed').isVisible();

it('shows what a controller holds that slept behind its receiver, and keeps its page open', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('V6', { mode: 'Wireless' });
  const [{ deviceId }] = (await loaded(program, 1)) as [{ deviceId: string }];
  await program.window.getByRole('button', { name: 'Triggers' }).click();
  const page = url(program);

  await send(program, 'VibrationRequest', { deviceId, left: 9, right: 9, duration: 60_000 } as never);
  await expect.poll(() => bench.vibration(id)).toMatchObject([{ left: 9 }]);
  await bench.sleep(id);
  await sleep(2500);
  await send(program, 'VibrationRequest', { deviceId, left: 0, right: 0, duration: 0 } as never);
  await bench.change(id, named('Elsewhere'));
  await bench.change(id, { slot: '2' });
  await sleep(2000);
  await bench.input(id, {});
  await expect
    .poll(() => devices(program))
    .toMatchObject([{ currentProfileIndex: 2, profile1: { ProfileName: 'Elsewhere' } }]);
  await expect.poll(async () => (await bench.vibration(id)).at(-1)).toMatchObject({ left: 0 });
  expect(url(program)).toBe(page);
});

it('waits for a controller that is off, and has it as soon as it wakes', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('V6', { mode: 'Wireless' });
  await bench.sleep(id);
  await sleep(8000);
  expect([await isTold(program), await devices(program)]).toEqual([false, []]);
  const asked = (await bench.received(id)).length;
  await bench.input(id, {});
  const begin = performance.now();
  await loaded(program, 1);
  console.log('awake after', performance.now() - begin, asked);
});

it('reads all controllers anew when the computer has slept', async () => {
  const program = await shareProgram('V6', 'V6');
  const bench = controllersOf(program);
  const [one, two] = await bench.list();
  await loaded(program, 2);
  await program.control('/sleep', {});
  await bench.change(two!.id, named('Two'));
  await bench.change(one.id, { slot: '3' });
  const shown = async () =>
    (await devices(program))
      .map(({ currentProfileIndex, profile1 }) => `${currentProfileIndex} ${profile1?.ProfileName}`)
      .sort();
  await expect.poll(shown).toEqual(['1 Two', '3 Profile 1']);
});
void DataFolder;
void startProgram;
