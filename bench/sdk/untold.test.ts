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

it('resets what a Z9XS does not tell, and never what shares a record with it', async () => {
  const { id, path } = plugIn({ model: 'Z9XS', isPlain: true });
  ask(id, 'POST change', { slot: 'DPadParam', offset: 0, bytes: '01010201' });
  await expect.poll(() => device(path)).toBeDefined();
  const fresh = memory(id);
  const [reset] = deviceEventEmitter.resetListeners(path);
  const answer = (type: string | string[]) => reset!({ deviceId: path, type });
  expect(await answer('Sticks')).toEqual({ success: true });
  expect(changes(fresh, memory(id))).toEqual([]);
  for (const type of ['Light', ['Mapping', 'DPad']]) expect(await answer(type)).toEqual({ success: true });
  expect(memory(id).DPadParam).toBe('01010201');
  expect(await answer('')).toEqual({ success: true });
  expect(memory(id).DPadParam).toBe('00000100');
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
