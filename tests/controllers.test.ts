import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import type { KeyProfile } from '#common/records/profile.ts';
import { controllersOf, devices, loaded, plugInFaulty, send } from './support/controllers.ts';
import { DataFolder, shareProgram, startProgram, type Program } from './support/program.ts';

const CRO = 120;
const KB_A = 92;

const mappedTo = (key: string): KeyProfile => ({
  key: { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: key, mapKeys: [key] },
});

/** Counts what the page hears of a controller's keys. */
const listenTo = ({ window }: Program, key: string) =>
  window.evaluate((name) => {
    const heard: [string, unknown][] = [];
    Object.assign(globalThis, { heard });
    globalThis.window.velkora.on('GamepadStateNotice', ({ path, newState }) => {
      if (name in newState) heard.push([path, (newState as Record<string, unknown>)[name]]);
    });
  }, key);
const heard = ({ window }: Program) =>
  window.evaluate(() => (globalThis as unknown as { heard: [string, boolean][] }).heard);

it('lists controllers while they are there, with what they hold, and tells their keys', async () => {
  const program = await shareProgram('Z9Lite');
  // The only one opens, and it only has its test.
  await program.window.getByText('to end the test').waitFor();
  await program.window.keyboard.press('Escape');
  await program.window.getByText('Connected').waitFor();

  const bench = controllersOf(program);
  const { id, path } = await bench.plugIn('V6');
  await expect
    .poll(() => devices(program))
    .toMatchObject([
      { productType: 'Z9Lite', fwVersion: '1.9.3' },
      {
        productType: 'V6',
        mode: 'Wired',
        currentProfileIndex: 1,
        profile3: { ProfileName: 'Profile 3', Sticks: { Left: { deadzone: { beginDeadzone: 10 } } } },
        profileLight: { Light: { ConfigIndex: 0 } },
        // Comes with its input.
        state: { batteryLevel: 80 },
      },
    ]);

  await listenTo(program, 'CRO');
  await bench.input(id, { press: ['CRO'] });
  await expect.poll(() => heard(program)).toContainEqual([path, true]);

  await bench.unplug(id);
  expect(await loaded(program, 1)).toMatchObject([{ productType: 'Z9Lite' }]);
});

it('brings one changed key to the controller in one short report, and only to that controller', async () => {
  const program = await shareProgram('V6', 'V6');
  await loaded(program, 2);
  const bench = controllersOf(program);
  const [one, two] = await bench.list();
  const before = await bench.image(two!.id, 2);
  await send(program, 'StoreDispatchRequest', { action: 'setCurrentDeviceId', payload: one.path });
  await send(program, 'ProfileSlotRequest', { deviceId: two!.path, profileIndex: 2 });
  const sent = (await bench.writes(two!.id)).length;
  await send(program, 'ProfileSectionRequest', {
    deviceId: two!.path,
    properties: { KeyProfiles: { CRO: mappedTo('KB_A') } },
  });

  const after = Buffer.from(before);
  after.set([1, KB_A], CRO + 2);
  await expect.poll(() => bench.image(two!.id, 2)).toEqual(after);
  expect(await bench.writes(two!.id)).toHaveLength(sent + 1);
  expect(await bench.image(one.id, 2)).toEqual(before);
  // They are listed in the order in which they were read.
  const second = (await devices(program)).find(({ deviceId }) => deviceId === two!.path);
  expect(second).toMatchObject({ profile2: { KeyProfiles: { CRO: mappedTo('KB_A') } } });
});

it('loads a controller that was pulled out while it was read', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('V6');
  await expect.poll(async () => (await bench.received(id)).length).toBeGreaterThan(20);
  await bench.unplug(id);
  await bench.plugIn('V6');
  expect(await loaded(program, 1)).toMatchObject([{ profile4: { ProfileName: 'Profile 4' } }]);
});

it('lists a controller once it can be opened, and leaves its twin alone when it goes before', async () => {
  const program = await shareProgram('V6');
  const before = await loaded(program, 1);
  const bench = controllersOf(program);
  const { id } = await plugInFaulty(program, 'V6', { failOpen: true });
  await sleep(600);
  await bench.unplug(id);
  await sleep(600);
  expect(await devices(program)).toMatchObject(before);

  await bench.plugIn('V6');
  await sleep(600);
  await bench.faults(id, {});
  await loaded(program, 2);
});

it('shows what the controller changes by itself, several slots at once too', async () => {
  const program = await shareProgram('V6');
  await loaded(program, 1);
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  for (const slot of ['1', '2', 'Shift'])
    await bench.change(id, {
      slot,
      offset: 0,
      bytes: Buffer.from(`Own ${slot}`.padEnd(70, '\0')).toString('hex'),
    });
  await bench.change(id, { slot: '3' });
  await expect
    .poll(async () => (await devices(program))[0])
    .toMatchObject({
      currentProfileIndex: 3,
      profile1: { ProfileName: 'Own 1' },
      profile2: { ProfileName: 'Own 2' },
      profileShift: { ProfileName: 'Own Shift' },
    });
});

it('stays until a slow controller has a long change, as long as that arrives', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const [{ deviceId }] = (await loaded(program, 1)) as [DeviceRecord];
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  const [KEYS, COUNT] = [64, 16];
  const bytes = '00000105000000'.repeat(COUNT);
  await bench.change(id, { slot: 1, offset: KEYS, bytes });
  const shown = async () => (await devices(program))[0]?.profile1?.KeyProfiles?.Camera?.key.mapKeys;
  await expect.poll(shown).toEqual(['L1']);

  await bench.faults(id, { delayMs: 150 });
  await send(program, 'ProfileResetRequest', { deviceId, type: 'Mapping' });
  await program.control('/desktop/window', { state: 'closed' });
  let held = '';
  let isEnded = false;
  void program.ended.then(() => (isEnded = true));
  const read = async () => (await bench.image(id, 1)).toString('hex', KEYS, KEYS + 7 * COUNT);
  while (!isEnded) held = await read().catch(() => held);
  expect(held).toBe('0'.repeat(bytes.length));
});

it('drops a controller within a second after its cable was pulled out', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const pullOut = async (): Promise<number> => {
    const { id } = await bench.plugIn('V6');
    await loaded(program, 1);
    await bench.unplug(id);
    const begin = performance.now();
    await loaded(program, 0);
    return performance.now() - begin;
  };
  // A busy machine can be late for a while.
  await expect.poll(pullOut).toBeLessThan(1000);
});
