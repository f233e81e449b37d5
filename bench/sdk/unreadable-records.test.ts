import { expect, it, onTestFinished } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { forgetControllers, plugIn } from '../controllers/index.ts';
import {
  askController,
  changedRecords,
  connect,
  storedDevice,
  recordsOf,
  pageMocks,
  useDrivers,
} from './drivers.fixture.ts';

useDrivers();

const save = (path: string, properties: PlainObject): void =>
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { profileIndex: 1, properties });
const valueAt = (profile: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => (value as PlainObject | undefined)?.[name], profile);

const ALWAYS = 1_000_000;
/** Makes the controller refuse these native functions. */
const refuse = (id: string, ...names: string[]): unknown =>
  askController(id, 'POST faults', {
    commands: Object.fromEntries(names.map((name) => [name, { refuse: ALWAYS }])),
  });

it.each([
  ['Z9XS', ['GetVibrateLevel', 'GetMacroStep'], ['BasicInfo', 'KeyProfiles.FL1.macro']],
  ['P6S', ['StandLightGet', 'ScreenBrightnessGet'], ['Light', 'Screen.brightness']],
])(
  'reads later what a %s could not return at first, and changes none of it',
  async (model, calls, memberPaths) => {
    const { id, path } = plugIn({ model });
    refuse(id, ...calls);
    const memoryBefore = recordsOf(id);
    await expect.poll(() => storedDevice(path)).toBeDefined();
    const isKnown = () =>
      memberPaths.map((member) => (valueAt(storedDevice(path)!.profile1, member) ?? undefined) !== undefined);
    expect(isKnown()).toEqual([false, false]);
    const key = { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] };
    save(path, { KeyProfiles: { FL1: { key } }, Screen: { sleepTime: 1 } });
    await expect.poll(() => changedRecords(memoryBefore, recordsOf(id)).length).toBeGreaterThan(0);
    askController(id, 'POST faults');
    await expect.poll(isKnown).toEqual([true, true]);
    expect(changedRecords(memoryBefore, recordsOf(id)).filter((name) => !/Key|SleepTime/.test(name))).toEqual(
      [],
    );
    expect(pageMocks.prompts).not.toHaveBeenCalled();
  },
);

it('writes records that a P6S does not return, but only as a whole', async () => {
  const { id, path } = await connect('P6S', { isPlain: true });
  const memoryBefore = recordsOf(id);
  save(path, { GlobalSetting: { reportRate: 500 } });
  await expect.poll(() => recordsOf(id)['1 ReportRate']).toBe('f401');
  expect(storedDevice(path)?.profile1?.GlobalSetting).toEqual({ reportRate: 500 });
  save(path, { Light: { light: { brightness: 50 } }, GamepadInfo: { sleepTime: 5 } });
  await expect.poll(() => pageMocks.prompts.mock.calls).toEqual([['ConfirmToDefaultWithoutIndex']]);
  await expect
    .poll(() => changedRecords(memoryBefore, recordsOf(id)))
    .toEqual(['GamepadParam', '1 ReportRate']);

  const [reset] = deviceEventEmitter.resetListeners(path);
  expect(await reset!({ deviceId: path, type: 'Screen' })).toEqual({ success: true });
  expect(recordsOf(id)).toMatchObject({ StandLight: '01ff00000402', ScreenBrightness: '32' });
  save(path, { Light: { light: { brightness: 50 } } });
  await expect.poll(() => recordsOf(id).StandLight).toBe('01ff00000202');
});

it('saves a mapping without the trigger settings that a Z9XS does not return, and suggests a reset', async () => {
  const { id, path } = await connect('Z9XS', { isPlain: true });
  const memoryBefore = recordsOf(id);
  const key = { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] };
  save(path, { KeyProfiles: { L1: { key }, L2: { deadzone: { beginDeadzone: 20 } } } });
  await expect.poll(() => pageMocks.prompts.mock.calls).toEqual([['ConfirmToDefaultWithoutIndex']]);
  expect(changedRecords(memoryBefore, recordsOf(id))).toEqual([expect.stringMatching(/^KeyMapping/)]);
});

it('resets records that a Z9XS does not return, so that they can be edited, but none of other pages', async () => {
  const { id, path } = plugIn({ model: 'Z9XS', isPlain: true });
  askController(id, 'POST change', { slot: 'DPadParam', offset: 0, bytes: '01010201' });
  askController(id, 'POST change', { slot: 'GamepadParam', offset: 0, bytes: '050000' });
  await expect.poll(() => storedDevice(path)).toBeDefined();
  const [reset] = deviceEventEmitter.resetListeners(path);
  const sendReset = (...type: string[]) => reset!({ deviceId: path, type });
  const swap = { DPad: { swapDPad2LS: true } };
  save(path, swap);
  await expect.poll(() => pageMocks.prompts.mock.calls).toEqual([['ConfirmToDefaultWithoutIndex']]);

  expect(await sendReset('Light')).toEqual({ success: true });
  expect(recordsOf(id)).toMatchObject({ DPadParam: '01010201', GamepadParam: '050000' });
  expect(await sendReset('Mapping', 'DPad')).toEqual({ success: true });
  expect(recordsOf(id).DPadParam).toBe('00000100');
  expect(await sendReset()).toEqual({ success: true });
  expect(recordsOf(id).GamepadParam).toBe('0a0001');
  save(path, { ...swap, GamepadInfo: { sleepTime: 20 } });
  await expect.poll(() => recordsOf(id)).toMatchObject({ DPadParam: '00010100', GamepadParam: '140001' });
  expect(pageMocks.prompts).toHaveBeenCalledOnce();
});

it('reports a reset as failed if it can’t be complete', async () => {
  const { path } = await connect('Z9XS', { isPlain: true });
  const [reset] = deviceEventEmitter.resetListeners(path);
  const properties = { DPad: { swapDPad2LS: false }, BasicInfo: { motor: { leftMotor: 3, rightMotor: 3 } } };
  expect(await reset!({ deviceId: path, properties })).toMatchObject({ success: false });
});

it.each([
  ['Z9Pro', false, 'StickMapping 0', 6, '09'],
  ['Z8MPro', false, 'StickMapping 0', 6, '09'],
  ['Z8M2', false, 'StickCurveHSV 0', 20, 'f9'],
  ['Z9XS', false, 'StickCurve 0', 24, 'f9'],
  ['Z9XS', true, 'StickCurve 0', 24, 'f9'],
  ['P6S', false, '1 StickAdvanceConfig 0', 1, '09'],
  ['P6S', true, '1 StickAdvanceConfig 0', 1, '09'],
])(
  'resets all of a %s (plain: %s), also the bytes that no page shows',
  async (model, isPlain, slot, offset, bytes) => {
    const { id, path } = plugIn({ model, isPlain });
    askController(id, 'POST change', { slot, offset, bytes });
    const motors = model === 'P6S' ? '1 VibrateLevel' : 'VibrateLevel';
    askController(id, 'POST change', { slot: motors, offset: 0, bytes: '50' });
    await expect.poll(() => storedDevice(path)).toBeDefined();
    const [reset] = deviceEventEmitter.resetListeners(path);
    const sendReset = () => reset!({ deviceId: path });
    // The second reset finds the same values pending, but the controller has not accepted them yet.
    refuse(id, 'SetVibrateLevel');
    const failure = { success: false, messageKey: 'ResetToDefaultFailed' };
    expect(await Promise.all([sendReset(), sendReset()])).toEqual([failure, failure]);
    askController(id, 'POST faults');
    expect(await sendReset()).toEqual({ success: true });
    expect(recordsOf(id)[slot]!.slice(2 * offset, 2 * offset + 2)).toBe('00');
    expect(recordsOf(id)[motors]).toBe('4b4b00000000');
  },
);

it.each([
  ['Z9XS', 'SetTriggerParam', ['TriggerParam 0', 'TriggerParam 1'], 'VibrateLevel'],
  ['P6S', 'ScreenThemeColorSet', ['ScreenThemeColor'], 'ScreenBrightness'],
])(
  'reports the reset of a %s as failed if %s is refused, but resets everything else',
  async (model, call, refusedRecords, otherRecord) => {
    const { id, path } = plugIn({ model, isPlain: true });
    for (const slot of [...refusedRecords, otherRecord])
      askController(id, 'POST change', { slot, offset: 0, bytes: '21' });
    await expect.poll(() => storedDevice(path)).toBeDefined();
    const [reset] = deviceEventEmitter.resetListeners(path);
    refuse(id, call);
    expect(await reset!({ deviceId: path })).toMatchObject({ success: false });
    const memoryBefore = recordsOf(id);
    askController(id, 'POST faults');
    expect(await reset!({ deviceId: path })).toEqual({ success: true });
    expect(changedRecords(memoryBefore, recordsOf(id))).toEqual(refusedRecords);
  },
);

it('also follows changes on a P6S to records that were edited before they could be read', async () => {
  const { id, path } = plugIn({ model: 'P6S' });
  refuse(id, 'GetReportRate');
  await expect.poll(() => storedDevice(path)).toBeDefined();
  save(path, { GlobalSetting: { reportRate: 500 } });
  await expect.poll(() => recordsOf(id)['1 ReportRate']).toBe('f401');
  askController(id, 'POST faults');
  askController(id, 'POST change', { slot: '1 ReportRate', offset: 0, bytes: 'fa00' });
  await expect.poll(() => storedDevice(path)?.profile1?.GlobalSetting).toEqual({ reportRate: 250 });
});

it('takes a P6S for the first edition with its firmware until it returns its own edition', async () => {
  const { path: other } = plugIn({ model: 'P6S', assetsFolder: 'P6S/RenaTovalis', isPlain: true });
  await expect.poll(() => storedDevice(other)?.dfuPackageInfo?.Version).toBe('1181');
  forgetControllers();
  await expect.poll(() => storedDevice(other)).toBeUndefined();

  const { id, path } = plugIn({ model: 'P6S', assetsFolder: 'P6S/Yora' });
  refuse(id, 'GetDeviceType');
  const edition = () => storedDevice(path)?.AssetsFolder;
  await expect.poll(edition).toBe('P6S/White');
  askController(id, 'POST faults');
  await expect.poll(edition).toBe('P6S/Yora');
});

it('never offers a P6S that was silent for long the firmware of another edition', async () => {
  const offeredVersions = new Set<string | undefined>();
  const noteVersion = ({ dfuPackageInfo }: DeviceRecord): unknown =>
    offeredVersions.add(dfuPackageInfo?.Version);
  deviceEventEmitter.on('deviceLoaded', noteVersion);
  onTestFinished(() => void deviceEventEmitter.off('deviceLoaded', noteVersion));
  // The player is not told about this controller, as it may be switched off.
  refuse(plugIn({ model: 'Z9Pro', mode: 'Wireless' }).id, 'GetDeviceInfo');
  const { id, path } = plugIn({ model: 'P6S', assetsFolder: 'P6S/RenaTovalis' });
  refuse(id, 'GetDeviceType', 'GetDeviceInfo');
  await expect.poll(() => pageMocks.prompts.mock.calls).toEqual([['PleaseReconnectDevice']]);
  refuse(id, 'GetDeviceType');
  await expect.poll(() => storedDevice(path)).toBeDefined();
  expect([...offeredVersions]).toEqual(['1181']);
  expect(pageMocks.prompts).toHaveBeenCalledOnce();
});
