import { app } from 'electron';
import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { finishDrivers } from '#main/devices/live-drivers.ts';
import { runUpdateScript } from '#main/devices/firmware/update-worker.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { untilWorkFinished } from '#main/support/before-quit.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import {
  askController,
  changedRecords,
  connect,
  storedDevice,
  recordsOf,
  pageMocks,
  useDrivers,
} from './drivers.fixture.ts';

// The system can list the HID devices in any order.
vi.mock('#main/devices/hid-port.ts', async (importOriginal) => {
  const port = await importOriginal<typeof import('#main/devices/hid-port.ts')>();
  return { ...port, listHidDevices: async (ids: number[]) => (await port.listHidDevices(ids)).reverse() };
});

vi.mock('#main/devices/firmware/package-file.ts', () => ({ verifiedPackagePath: vi.fn() }));
vi.mock('#main/devices/firmware/update-worker.ts', () => ({ runUpdateScript: vi.fn() }));

useDrivers();

/** The latest input that was sent to the page. */
function latestInput(): unknown {
  const state = pageMocks.input.mock.lastCall?.[2];
  return state?.Mapped ?? state;
}

/** All profiles that the program has read from the controller. */
const profiles = (path: string): unknown[] => {
  const { profile1, profile2, profile3, profile4, profileShift } = storedDevice(path)!;
  return [profile1, profile2, profile3, profile4, profileShift];
};

/** The change that maps the CIR key to TRI. */
const KEY = { slot: 'KeyMappingHSV 0', offset: 11, bytes: '010102' };
const KEY_P6S = { slot: '1 KeyAdvanceMapping 0', offset: 1, bytes: '010102' };
const models = [
  { model: 'Z9Pro', mode: 'Wired', versions: ['2.0.6', ''], key: KEY },
  { model: 'Z9Pro', mode: 'Wireless', versions: ['2.0.6', '0250917A'], key: KEY },
  { model: 'Z8MPro', mode: 'Wired', versions: ['1.1.9', ''], key: KEY },
  { model: 'Z8MPro', mode: 'Wireless', versions: ['1.1.9', '0250917A'], key: KEY },
  { model: 'Z8M2', mode: 'Wired', versions: ['8200', ''], key: KEY },
  { model: 'Z8M2', mode: 'Wireless', versions: ['8200', '2800'], key: KEY },
  { model: 'Z9XS', mode: 'Wired', versions: ['4041', ''], key: KEY },
  { model: 'Z9XS', mode: 'Wireless', versions: ['4041', '00'], key: KEY },
  { model: 'P6S', mode: 'Wired', versions: ['1180', ''], key: KEY_P6S },
  { model: 'P6S', mode: 'Wireless', versions: ['1180', '3200'], key: KEY_P6S },
];
const plain = models.filter(({ mode }) => mode === 'Wired').map((row) => ({ ...row, isPlain: true }));

it.each([...models.map((row) => ({ ...row, isPlain: false })), ...plain])(
  'a $model supports input, edits, vibration and resets ($mode, plain: $isPlain)',
  async ({ model, mode, versions, key, isPlain }) => {
    const { id, path } = await connect(model, { mode, isPlain });
    expect(storedDevice(path)).toMatchObject({
      productType: model,
      mode,
      fwVersion: versions[0],
      dongleVersion: versions[1],
      state: { chargeState: mode === 'Wired' ? 1 : 0 },
    });
    const reset = (...type: string[]) =>
      deviceEventEmitter.resetListeners(path)[0]!({ deviceId: path, type });
    expect(await reset('Mapping')).toEqual({ success: true });
    const memoryBefore = recordsOf(id);

    askController(id, 'POST input', { press: ['CIR', 'Up'], LeftTrigger: 1 });
    await expect.poll(latestInput).toMatchObject({ CIR: true, DPad_Up: true, L2: true, LeftTrigger: 1 });

    const mapped = { key: { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] } };
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { KeyProfiles: { CIR: mapped } },
    });
    await expect.poll(() => changedRecords(memoryBefore, recordsOf(id))).toEqual([key.slot]);
    expect(storedDevice(path)).toMatchObject({ profile1: { KeyProfiles: { CIR: mapped } } });

    deviceEventEmitter.emitAny('vibrate', path, { left: 100, right: 50, duration: 30 });
    const vibration = () =>
      (askController(id, 'GET log') as { vibration: Record<string, number>[] }).vibration;
    const strengths = () => vibration().map(({ left, right }) => `${left} ${right}`);
    await expect.poll(() => strengths().join()).toMatch(/100 50(,0 0)+$/);

    askController(id, 'POST change', key);
    await expect.poll(() => storedDevice(path)?.profile1?.KeyProfiles?.CIR?.key.keyName).toBe('TRI');

    const profilesBefore = profiles(path);
    unplug(id);
    await expect.poll(() => storedDevice(path)).toBeUndefined();
    const again = await connect(model, { mode, isPlain });
    expect(again.id).toBe(id);
    expect(profiles(again.path)).toEqual(profilesBefore);
    const noKey = { key: { keyType: 'Mapped', keyName: 'NC', mapKeys: ['NC'] } };
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { KeyProfiles: { FL1: noKey } },
    });
    await expect.poll(() => changedRecords(memoryBefore, recordsOf(id))).toHaveLength(2);
    expect(await reset('Mapping', 'BasicInfo')).toEqual({ success: true });
    expect(storedDevice(path)).toMatchObject({
      profile1: { KeyProfiles: { CIR: { key: { keyType: 'Self' } } } },
    });
    expect(changedRecords(memoryBefore, recordsOf(id))).toEqual([]);
    expect(pageMocks.prompts).not.toHaveBeenCalled();
  },
);

it.each([
  // The native library returns these versions as 42 and 5, and as 39 and 9. A version below 1000 would have to be
  // updated first.
  ['4205', '425', false],
  ['3909', '399', true],
])('recognises whether the firmware %s of a Z9XS is outdated', async (firmware, fwVersion, hasUpdate) => {
  const { path } = plugIn({ model: 'Z9XS', firmware });
  await expect.poll(() => storedDevice(path)?.fwVersion).toBe(fwVersion);
  expect(storedDevice(path)?.dfuPackageInfo).toMatchObject({ hasUpdate, mustUpdateFirst: false });
});

it('distinguishes two controllers of a model, and still serves one when the other is unplugged', async () => {
  const [first, second] = await Promise.all([connect('Z8MPro'), connect('Z8MPro')]);
  const memoryBefore = [first, second].map(({ id }) => recordsOf(id));
  for (const { id, path } of [first, second, first]) {
    askController(id, 'POST input', { press: ['TRI'] });
    await expect
      .poll(() => pageMocks.input.mock.lastCall)
      .toMatchObject([path, { TRI: false }, { TRI: true }]);
    askController(id, 'POST input', { release: ['TRI'] });
    await expect
      .poll(() => pageMocks.input.mock.lastCall)
      .toMatchObject([path, { TRI: true }, { TRI: false }]);
  }
  const setStrength = (path: string, leftMotor: number): void =>
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { BasicInfo: { motor: { leftMotor } } },
    });
  for (let level = 0; level < 199; level++) setStrength(second.path, level % 4);
  await expect.poll(() => recordsOf(second.id).VibrateLevel?.slice(0, 2)).toBe('32');
  const recordsBefore = recordsOf(second.id);
  expect(changedRecords(memoryBefore[1]!, recordsBefore)).toEqual(['VibrateLevel']);
  unplug(second.id);
  setStrength(second.path, 1);
  setStrength(first.path, 2);
  await expect.poll(() => changedRecords(memoryBefore[0]!, recordsOf(first.id))).toEqual(['VibrateLevel']);
  expect(recordsOf(second.id)).toEqual(recordsBefore);
});

it('loads a controller eventually, whatever happens while it is being read', async () => {
  for (const after of [160, 250, 400]) {
    const { id, path } = plugIn({ model: 'Z9XS' });
    await sleep(after);
    unplug(id);
    await expect.poll(() => storedDevice(path)).toBeUndefined();
  }
  const { id, path } = plugIn({ model: 'Z9XS' });
  askController(id, 'POST faults', { failOpen: true, busyReplies: 30 });
  await expect.poll(() => storedDevice(path)).toMatchObject({ profile1: { Light: {} } });
  askController(id, 'POST faults');
  // The input arrives as soon as the interface can be opened.
  await expect
    .poll(() => {
      askController(id, 'POST input', { press: ['CRO'] });
      askController(id, 'POST input', { release: ['CRO'] });
      return pageMocks.input.mock.calls.length;
    })
    .toBeGreaterThan(0);
});

it('keeps what is set on the controller and on the page at the same time', async () => {
  const { id, path } = await connect('Z8MPro');
  const [left, right] = [1, 2].map((level) => Buffer.of(25 * level).toString('hex'));
  askController(id, 'POST change', { slot: 'VibrateLevel', offset: 1, bytes: right });
  await sleep(10);
  // The page still shows the old strength of the right motor, and sends it along.
  const motor = { ...storedDevice(path)!.profile1!.BasicInfo!.motor, leftMotor: 1 };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties: { BasicInfo: { motor } } });
  await expect.poll(() => recordsOf(id).VibrateLevel?.slice(0, 4)).toBe(`${left}${right}`);
  await expect
    .poll(() => storedDevice(path)?.profile1?.BasicInfo?.motor)
    .toMatchObject({ leftMotor: 1, rightMotor: 2 });
});

it('makes a controller save the last edit before the program ends', async () => {
  const { id, path } = await connect('Z8MPro');
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  await expect.poll(() => recordsOf(id).VibrateLevel).toMatch(/^19/);
  await finishDrivers();
  deviceEventEmitter.emit('destroy');
  await untilWorkFinished();
  const { calls } = askController(id, 'GET log') as { calls: { name: string }[] };
  expect(calls.map(({ name }) => name)).toContain('TovaniUniDevice_SaveConfigPage');
});

it('follows the recording of a macro to its end, also on a busy controller', async () => {
  const { id, path } = await connect('Z8MPro');
  const record = (recordState: number): void =>
    deviceEventEmitter.emitAny('reqSetMacroRecordStatus', path, { key: 'FL1', recordState });
  askController(id, 'POST faults', { busyReplies: 3 });
  record(1);
  await expect
    .poll(() => storedDevice(path)?.state)
    .toMatchObject({ macroRecordState: true, recordKey: 'FL1' });
  askController(id, 'POST faults', { busyReplies: 6 });
  askController(id, 'POST input', { press: ['CRO'] });
  askController(id, 'POST input', { release: ['CRO'] });
  record(0);
  await expect.poll(() => storedDevice(path)?.state.macroRecordState).toBe(false);
  await expect.poll(() => storedDevice(path)?.profile1?.KeyProfiles?.FL1?.macro?.steps[0]?.key).toBe('CRO');
});

it('updates a wired controller once, and sends the page the input that only the update script receives', async () => {
  const { path } = await connect('Z9Pro');
  for (const request of ['reqQuickUpdate', 'reqQuickUpdateWithPrompt'] as const)
    deviceEventEmitter.emitAny(request, path, undefined);
  await expect.poll(() => vi.mocked(runUpdateScript).mock.calls.length).toBe(1);
  const [{ onAction }] = vi.mocked(runUpdateScript).mock.lastCall!;
  for (const keys of [0, 2])
    onAction!('GamepadState', { gamepadState: [128, 128, 128, 128, 0, 0, keys, 0, 0, 0, 0] });
  expect(pageMocks.input.mock.lastCall).toMatchObject([path, { CRO: false }, { CRO: true, CIR: false }]);
  expect(runUpdateScript).toHaveBeenCalledOnce();
});

it('makes a controller save its last edit before its update', async () => {
  const { id, path } = await connect('Z9Pro');
  const calls = (): string[] =>
    (askController(id, 'GET log') as { calls: { name: string }[] }).calls.map(({ name }) => name);
  const before = calls().length;
  let atUpdate: string[] = [];
  vi.mocked(runUpdateScript).mockImplementationOnce(async () => void (atUpdate = calls().slice(before)));
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
  deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
  await expect.poll(() => atUpdate.join()).toMatch(/SetVibrateLevel.*SaveConfigPage/);
});

it('restarts the program once if a Z8MPro doesn’t identify itself after its update', async () => {
  const relaunch = vi.spyOn(app, 'relaunch').mockReturnValue();
  const quit = vi.spyOn(app, 'quit').mockReturnValue();
  const { id, path } = await connect('Z8MPro');
  deviceEventEmitter.emitAny('reqQuickUpdate', path, undefined);
  askController(id, 'POST faults', { commands: { GetDeviceInfo: { refuse: 1_000_000 } } });
  for (const answer of [quit, pageMocks.prompts]) {
    unplug(id);
    await expect.poll(() => storedDevice(path)).toBeUndefined();
    pageMocks.prompts.mockClear();
    plugIn({ model: 'Z8MPro' });
    await expect.poll(() => answer.mock.calls.length).toBe(1);
  }
  expect(pageMocks.prompts.mock.calls).toEqual([['PleaseReconnectDevice']]);
  expect(relaunch).toHaveBeenCalledOnce();
});
