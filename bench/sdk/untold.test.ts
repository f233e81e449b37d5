import { expect, it, onTestFinished } from 'vitest';
import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { forgetControllers, plugIn } from '../controllers/index.ts';
import { ask, changes, connect, device, heard, memory, useDrivers } from './drivers.fixture.ts';

useDrivers();

const save = (path: string, properties: PlainRecord): void =>
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { profileIndex: 1, properties });
const valueAt = (profile: unknown, way: string): unknown =>
  way.split('.').reduce((value, name) => (value as PlainRecord | undefined)?.[name], profile);

const MANY = 1_000_000;
const refuse = (id: string, ...names: string[]): unknown =>
  ask(id, 'POST faults', { commands: Object.fromEntries(names.map((name) => [name, { refuse: MANY }])) });

it.each([
  ['Z9XS', ['GetVibrateLevel', 'GetMacroStep'], ['BasicInfo', 'KeyProfiles.FL1.macro']],
  ['P6S', ['StandLightGet', 'ScreenBrightnessGet'], ['Light', 'Screen.brightness']],
])('takes from a %s what it could not give at first, and changes none of it', async (model, calls, ways) => {
  const { id, path } = plugIn({ model });
  refuse(id, ...calls);
  const fresh = memory(id);
  await expect.poll(() => device(path)).toBeDefined();
  const isTold = () => ways.map((way) => (valueAt(device(path)!.profile1, way) ?? undefined) !== undefined);
  expect(isTold()).toEqual([false, false]);
  const key = { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] };
  save(path, { KeyProfiles: { FL1: { key } }, Screen: { sleepTime: 1 } });
  await expect.poll(() => changes(fresh, memory(id)).length).toBeGreaterThan(0);
  ask(id, 'POST faults');
  await expect.poll(isTold).toEqual([true, true]);
  expect(changes(fresh, memory(id)).filter((name) => !/Key|SleepTime/.test(name))).toEqual([]);
  expect(heard.prompt).not.toHaveBeenCalled();
});

it('sets what a P6S does not tell, but never a part of it beside what nobody knows', async () => {
  const { id, path } = await connect('P6S', 'Wired', true);
  const fresh = memory(id);
  save(path, { GlobalSetting: { reportRate: 500 } });
  await expect.poll(() => memory(id)['1 ReportRate']).toBe('f401');
  expect(device(path)?.profile1?.GlobalSetting).toEqual({ reportRate: 500 });
  save(path, { Light: { light: { brightness: 50 } }, GamepadInfo: { sleepTime: 5 } });
  await expect.poll(() => heard.prompt.mock.calls).toEqual([['ConfirmToDefaultWithoutIndex']]);
  await expect.poll(() => changes(fresh, memory(id))).toEqual(['GamepadParam', '1 ReportRate']);

  const [reset] = deviceEventEmitter.resetListeners(path);
  expect(await reset!({ deviceId: path, type: 'Screen' })).toEqual({ success: true });
  expect(memory(id)).toMatchObject({ StandLight: '01ff00000402', ScreenBrightness: '32' });
  save(path, { Light: { light: { brightness: 50 } } });
  await expect.poll(() => memory(id).StandLight).toBe('01ff00000202');
});

it('takes a mapping from beside a trigger that a Z9XS does not tell, and says what helps', async () => {
  const { id, path } = await connect('Z9XS', 'Wired', true);
  const fresh = memory(id);
  const key = { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] };
  save(path, { KeyProfiles: { L1: { key }, L2: { deadzone: { beginDeadzone: 20 } } } });
  await expect.poll(() => heard.prompt.mock.calls).toEqual([['ConfirmToDefaultWithoutIndex']]);
  expect(changes(fresh, memory(id))).toEqual([expect.stringMatching(/^KeyMapping/)]);
});

it('resets what a Z9XS does not tell, so that it can be set, and nothing that another page shows', async () => {
  const { id, path } = plugIn({ model: 'Z9XS', isPlain: true });
  ask(id, 'POST change', { slot: 'DPadParam', offset: 0, bytes: '01010201' });
  ask(id, 'POST change', { slot: 'GamepadParam', offset: 0, bytes: '050000' });
  await expect.poll(() => device(path)).toBeDefined();
  const [reset] = deviceEventEmitter.resetListeners(path);
  const answer = (...type: string[]) => reset!({ deviceId: path, type });
  const swap = { DPad: { swapDPad2LS: true } };
  save(path, swap);
  await expect.poll(() => heard.prompt.mock.calls).toEqual([['ConfirmToDefaultWithoutIndex']]);

  expect(await answer('Light')).toEqual({ success: true });
  expect(memory(id)).toMatchObject({ DPadParam: '01010201', GamepadParam: '050000' });
  expect(await answer('Mapping', 'DPad')).toEqual({ success: true });
  expect(memory(id).DPadParam).toBe('00000100');
  expect(await answer()).toEqual({ success: true });
  expect(memory(id).GamepadParam).toBe('0a0001');
  save(path, { ...swap, GamepadInfo: { sleepTime: 20 } });
  await expect.poll(() => memory(id)).toMatchObject({ DPadParam: '00010100', GamepadParam: '140001' });
  expect(heard.prompt).toHaveBeenCalledOnce();
});

it('says that a reset has failed which has to leave something out', async () => {
  const { path } = await connect('Z9XS', 'Wired', true);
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
])('resets all of a %s (plain: %s), also what no page knows', async (model, isPlain, slot, offset, bytes) => {
  const { id, path } = plugIn({ model, isPlain });
  ask(id, 'POST change', { slot, offset, bytes });
  const motors = model === 'P6S' ? '1 VibrateLevel' : 'VibrateLevel';
  ask(id, 'POST change', { slot: motors, offset: 0, bytes: '50' });
  await expect.poll(() => device(path)).toBeDefined();
  const [reset] = deviceEventEmitter.resetListeners(path);
  const answer = () => reset!({ deviceId: path });
  // The second one finds all as it is to be, but not there yet.
  refuse(id, 'SetVibrateLevel');
  const failure = { success: false, messageKey: 'ResetToDefaultFailed' };
  expect(await Promise.all([answer(), answer()])).toEqual([failure, failure]);
  ask(id, 'POST faults');
  expect(await answer()).toEqual({ success: true });
  expect(memory(id)[slot]!.slice(2 * offset, 2 * offset + 2)).toBe('00');
  expect(memory(id)[motors]).toBe('4b4b00000000');
});

it('follows a P6S also in what was set before it could tell that', async () => {
  const { id, path } = plugIn({ model: 'P6S' });
  refuse(id, 'GetReportRate');
  await expect.poll(() => device(path)).toBeDefined();
  save(path, { GlobalSetting: { reportRate: 500 } });
  await expect.poll(() => memory(id)['1 ReportRate']).toBe('f401');
  ask(id, 'POST faults');
  ask(id, 'POST change', { slot: '1 ReportRate', offset: 0, bytes: 'fa00' });
  await expect.poll(() => device(path)?.profile1?.GlobalSetting).toEqual({ reportRate: 250 });
});

it('takes a P6S that does not tell its edition for the first one with such firmware, until it does', async () => {
  const { path: other } = plugIn({ model: 'P6S', assetsFolder: 'P6S/RenaTovalis', isPlain: true });
  await expect.poll(() => device(other)?.dfuPackageInfo?.Version).toBe('1181');
  forgetControllers();
  await expect.poll(() => device(other)).toBeUndefined();

  const { id, path } = plugIn({ model: 'P6S', assetsFolder: 'P6S/Yora' });
  refuse(id, 'GetDeviceType');
  const edition = () => device(path)?.AssetsFolder;
  await expect.poll(edition).toBe('P6S/White');
  ask(id, 'POST faults');
  await expect.poll(edition).toBe('P6S/Yora');
});

it('offers a P6S that answers nothing for long no other edition’s firmware when it does', async () => {
  const offered = new Set<string | undefined>();
  const note = ({ dfuPackageInfo }: DeviceRecord): unknown => offered.add(dfuPackageInfo?.Version);
  deviceEventEmitter.on('deviceLoaded', note);
  onTestFinished(() => void deviceEventEmitter.off('deviceLoaded', note));
  // The player hears nothing of this one: it can be off.
  refuse(plugIn({ model: 'Z9Pro', mode: 'Wireless' }).id, 'GetDeviceInfo');
  const { id, path } = plugIn({ model: 'P6S', assetsFolder: 'P6S/RenaTovalis' });
  refuse(id, 'GetDeviceType', 'GetDeviceInfo');
  await expect.poll(() => heard.prompt.mock.calls).toEqual([['PleaseReconnectDevice']]);
  refuse(id, 'GetDeviceType');
  await expect.poll(() => device(path)).toBeDefined();
  expect([...offered]).toEqual(['1181']);
  expect(heard.prompt).toHaveBeenCalledOnce();
});
