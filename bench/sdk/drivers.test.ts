import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { deviceEventEmitter, mainEventBus } from '#main/events/event-channels.ts';
import { startWindowBridge } from '#main/page/page-notices.ts';
import { nativeServices } from '#main/sdk/arrivals.ts';
import { registerNativeDrivers } from '#main/sdk/drivers.ts';
import { appStore } from '#main/store/app-store.ts';
import { forgetControllers, plugIn, routes, unplug } from '../controllers/index.ts';

// The system lists them in an order of its own.
vi.mock('#main/devices/hid-port.ts', async (importOriginal) => {
  const port = await importOriginal<typeof import('#main/devices/hid-port.ts')>();
  return { ...port, listHidDevices: async (ids: number[]) => (await port.listHidDevices(ids)).reverse() };
});

const heard = { input: vi.fn(), prompt: vi.fn(), colours: vi.fn() };

beforeAll(async () => {
  registerNativeDrivers();
  startWindowBridge();
  mainEventBus.on('gamepadStateChanged', heard.input);
  deviceEventEmitter.on('promptMsg', heard.prompt);
  deviceEventEmitter.on('reqGetRgbStateAck', heard.colours);
  for (const { start } of nativeServices) await start();
});
afterEach(async () => {
  forgetControllers();
  await expect.poll(() => appStore.getters.getDevices).toEqual([]);
  vi.clearAllMocks();
});

/** Asks one controller's side. */
function ask(id: string, request: string, body: PlainRecord = {}): unknown {
  const [method, path] = request.split(' ');
  const pattern = `/controllers/ID/${path}`;
  const route = routes.find((one) => one.method === method && one.pattern === pattern);
  return route!.handle({ id, slot: '', body });
}
const memory = (id: string): Record<string, string> => ask(id, 'GET memory') as Record<string, string>;
const device = (path: string): DeviceRecord | undefined =>
  appStore.getters.getDevices.find(({ deviceId }) => deviceId === path);

async function connect(model: string, mode = 'Wired') {
  const entry = plugIn({ model, mode });
  await expect.poll(() => device(entry.path)).toBeDefined();
  return entry;
}

const changes = (before: Record<string, string>, after: Record<string, string>): string[] =>
  Object.keys(after).filter((name) => after[name] !== before[name]);

/** What the page heard last of a controller's keys. */
function input(): unknown {
  const state = heard.input.mock.lastCall?.[2];
  return state?.Mapped ?? state;
}

/** What the program holds of the controller's own settings. */
const profiles = (path: string): unknown[] => {
  const { profile1, profile2, profile3, profile4, profileShift } = device(path)!;
  return [profile1, profile2, profile3, profile4, profileShift];
};

const KEY = 'KeyMappingHSV 0';
const models = [
  { model: 'Z9Pro', mode: 'Wired', versions: ['2.0.6', ''], key: KEY },
  { model: 'Z9Pro', mode: 'Wireless', versions: ['2.0.6', '0250917A'], key: KEY },
  { model: 'Z8MPro', mode: 'Wired', versions: ['1.1.9', ''], key: KEY },
  { model: 'Z8MPro', mode: 'Wireless', versions: ['1.1.9', '0250917A'], key: KEY },
  { model: 'Z8M2', mode: 'Wired', versions: ['8200', ''], key: KEY },
  { model: 'Z8M2', mode: 'Wireless', versions: ['8200', '2800'], key: KEY },
  { model: 'Z9XS', mode: 'Wired', versions: ['4041', ''], key: KEY },
  { model: 'Z9XS', mode: 'Wireless', versions: ['4041', '00'], key: KEY },
];

it.each(models)('a $model is as good as any other ($mode)', async ({ model, mode, versions, key }) => {
  const { id, path } = await connect(model, mode);
  expect(device(path)).toMatchObject({
    ...{ productType: model, mode, fwVersion: versions[0], dongleVersion: versions[1] },
    state: { chargeState: mode === 'Wired' ? 1 : 0 },
  });
  const fresh = memory(id);

  ask(id, 'POST input', { press: ['CIR', 'Up'], LeftTrigger: 1 });
  await expect.poll(input).toMatchObject({ CIR: true, DPad_Up: true, L2: true, LeftTrigger: 1 });

  const mapped = { key: { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] } };
  deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
    properties: { KeyProfiles: { CIR: mapped } },
  });
  await expect.poll(() => changes(fresh, memory(id))).toEqual([key]);
  expect(device(path)).toMatchObject({ profile1: { KeyProfiles: { CIR: mapped } } });

  deviceEventEmitter.emitAny('vibrate', path, { left: 100, right: 50, duration: 30 });
  const vibration = () => (ask(id, 'GET log') as { vibration: object[] }).vibration;
  await expect.poll(vibration).toMatchObject([
    { left: 100, right: 50 },
    { left: 0, right: 0 },
  ]);

  ask(id, 'POST change', { slot: 'VibrateLevel', offset: 0, bytes: '19' });
  await expect.poll(() => device(path)?.profile1?.BasicInfo?.motor.leftMotor).toBe(1);

  const shown = profiles(path);
  unplug(id);
  await expect.poll(() => device(path)).toBeUndefined();
  const again = await connect(model, mode);
  expect(again.id).toBe(id);
  expect(profiles(again.path)).toEqual(shown);
  const [reset] = deviceEventEmitter.resetListeners(path);
  expect(await reset!({ deviceId: path, type: ['Mapping', 'BasicInfo'] })).toEqual({ success: true });
  expect(device(path)).toMatchObject({ profile1: { KeyProfiles: { CIR: { key: { keyType: 'Self' } } } } });
  expect(changes(fresh, memory(id)).filter((name) => !/^Key/.test(name))).toEqual([]);
});

it('keeps two of a model apart, and goes on with one', async () => {
  const [one, two] = await Promise.all([connect('Z8MPro'), connect('Z8MPro')]);
  const fresh = [one, two].map(({ id }) => memory(id));
  for (const { id, path } of [one, two, one]) {
    ask(id, 'POST input', { press: ['TRI'] });
    await expect.poll(() => heard.input.mock.lastCall).toMatchObject([path, { TRI: false }, { TRI: true }]);
    ask(id, 'POST input', { release: ['TRI'] });
    await expect.poll(() => heard.input.mock.lastCall).toMatchObject([path, { TRI: true }, { TRI: false }]);
  }
  const strength = (path: string, leftMotor: number): void =>
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { BasicInfo: { motor: { leftMotor } } },
    });
  for (let level = 0; level < 200; level++) strength(two.path, level % 4);
  await expect.poll(() => memory(two.id).VibrateLevel?.slice(0, 2)).toBe('4b');
  unplug(two.id);
  strength(two.path, 1);
  strength(one.path, 2);
  await expect.poll(() => changes(fresh[0]!, memory(one.id))).toEqual(['VibrateLevel']);
  expect(memory(two.id)).toEqual(fresh[1]);
});
