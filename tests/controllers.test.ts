import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import type { KeyProfile } from '#common/records/profile.ts';
import { controllersOf, devices, waitForDevices, plugInFaulty, send } from './support/controllers.ts';
import { DataFolder, shareProgram, startProgram, type Program } from './support/program.ts';

/** Where a profile image stores the mapping of the A key. */
const CRO_OFFSET = 120;
/** The code of the keyboard's A key. */
const KB_A_CODE = 92;

const mappedTo = (key: string): KeyProfile => ({
  key: { turbo: 0, toggleOnPress: false, keyType: 'Keyboard', keyName: key, mapKeys: [key] },
});

/** Collects what the page learns of this key, with the path of each controller. `readKeyEvents` returns it. */
const listenTo = ({ window }: Program, key: string) =>
  window.evaluate((name) => {
    const keyEvents: [string, unknown][] = [];
    Object.assign(globalThis, { keyEvents });
    globalThis.window.velkora.on('GamepadStateNotice', ({ path, newState }) => {
      if (name in newState) keyEvents.push([path, (newState as Record<string, unknown>)[name]]);
    });
  }, key);
const readKeyEvents = ({ window }: Program) =>
  window.evaluate(() => (globalThis as unknown as { keyEvents: [string, boolean][] }).keyEvents);

it('lists all connected controllers with their settings, and shows the player which keys are pressed', async () => {
  const program = await shareProgram('Z9Lite');
  // A single controller opens by itself. This model has no page but the button test.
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
        // The battery level comes with the input reports.
        state: { batteryLevel: 80 },
      },
    ]);

  await listenTo(program, 'CRO');
  await bench.input(id, { press: ['CRO'] });
  await expect.poll(() => readKeyEvents(program)).toContainEqual([path, true]);

  await bench.unplug(id);
  expect(await waitForDevices(program, 1)).toMatchObject([{ productType: 'Z9Lite' }]);
});

it('saves a changed key with one short report, and only on the controller that the player has edited', async () => {
  const program = await shareProgram('V6', 'V6');
  await waitForDevices(program, 2);
  const bench = controllersOf(program);
  const [first, edited] = await bench.list();
  const before = await bench.image(edited!.id, 2);
  await send(program, 'StoreDispatchRequest', { action: 'setCurrentDeviceId', payload: first.path });
  await send(program, 'ProfileSlotRequest', { deviceId: edited!.path, profileIndex: 2 });
  const sent = (await bench.writes(edited!.id)).length;
  await send(program, 'ProfileSectionRequest', {
    deviceId: edited!.path,
    properties: { KeyProfiles: { CRO: mappedTo('KB_A') } },
  });

  const after = Buffer.from(before);
  after.set([1, KB_A_CODE], CRO_OFFSET + 2);
  await expect.poll(() => bench.image(edited!.id, 2)).toEqual(after);
  expect(await bench.writes(edited!.id)).toHaveLength(sent + 1);
  expect(await bench.image(first.id, 2)).toEqual(before);
  // Devices are listed in the order in which they were read, so the edited one can be the first.
  const editedDevice = (await devices(program)).find(({ deviceId }) => deviceId === edited!.path);
  expect(editedDevice).toMatchObject({ profile2: { KeyProfiles: { CRO: mappedTo('KB_A') } } });
});

it('reads a controller completely that was unplugged during the first try', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const { id } = await bench.plugIn('V6');
  await expect.poll(async () => (await bench.received(id)).length).toBeGreaterThan(20);
  await bench.unplug(id);
  await bench.plugIn('V6');
  expect(await waitForDevices(program, 1)).toMatchObject([{ profile4: { ProfileName: 'Profile 4' } }]);
});

it('lists a controller as soon as it can be opened, and keeps an equal one when it is unplugged before', async () => {
  const program = await shareProgram('V6');
  const before = await waitForDevices(program, 1);
  const bench = controllersOf(program);
  const { id } = await plugInFaulty(program, 'V6', { failOpen: true });
  await sleep(600);
  await bench.unplug(id);
  await sleep(600);
  expect(await devices(program)).toMatchObject(before);

  await bench.plugIn('V6');
  await sleep(600);
  await bench.faults(id, {});
  await waitForDevices(program, 2);
});

it('shows what the player changes on the controller itself, also in several slots at once', async () => {
  const program = await shareProgram('V6');
  await waitForDevices(program, 1);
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

it('closes only after a slow controller has received all of a long change', async () => {
  const program = await startProgram(new DataFolder(), ['--controllers', 'V6']);
  const [{ deviceId }] = (await waitForDevices(program, 1)) as [DeviceRecord];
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
  let storedKeys = '';
  let isEnded = false;
  void program.ended.then(() => (isEnded = true));
  const readKeys = async () => (await bench.image(id, 1)).toString('hex', KEYS, KEYS + 7 * COUNT);
  while (!isEnded) storedKeys = await readKeys().catch(() => storedKeys);
  expect(storedKeys).toBe('0'.repeat(bytes.length));
});

it('removes a controller from the list within a second after its cable was pulled out', async () => {
  const program = await shareProgram();
  const bench = controllersOf(program);
  const measureRemoval = async (): Promise<number> => {
    const { id } = await bench.plugIn('V6');
    await waitForDevices(program, 1);
    await bench.unplug(id);
    const begin = performance.now();
    await waitForDevices(program, 0);
    return performance.now() - begin;
  };
  // Repeated, because a busy machine can be slower for a while.
  await expect.poll(measureRemoval).toBeLessThan(1000);
});

it('says that only one P6S can be set up, until the other one has gone', async () => {
  const program = await shareProgram('P6S');
  await waitForDevices(program, 1);
  const bench = controllersOf(program);
  const [{ id }] = await bench.list();
  await bench.plugIn('P6S');
  const message = program.window.getByText('Only one controller of this model');
  await message.waitFor();
  await bench.unplug(id);
  await message.waitFor({ state: 'detached', timeout: 2000 });
});
