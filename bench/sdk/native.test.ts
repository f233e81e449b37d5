import { afterEach, expect, it, vi } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import { sleep } from '#common/times.ts';
import { openHid } from '#main/devices/hid-port.ts';
import { build1, bindBuild1 } from '#main/sdk/build1/functions.ts';
import { reportsBuild1 } from '#main/sdk/build1/reports.ts';
import { sectionsBuild1 } from '#main/sdk/build1/sections.ts';
import { build2, bindBuild2 } from '#main/sdk/build2/functions.ts';
import { sectionsZ8M2, sectionsZ9XS } from '#main/sdk/build2/sections.ts';
import { SlotRecords } from '#main/sdk/slot-records.ts';
import { openSdk, type SdkListener } from '#main/sdk/library/sdk.ts';
import { sectionsP6S, slotNameP6S, slotSectionsP6S } from '#main/sdk/p6s/sections.ts';
import { VendorInterface } from '#main/sdk/vendor-interface.ts';
import { makerConstants } from '#main/support/maker-constants.ts';
import { ask } from '../controllers/bench.fixture.ts';
import { forgetControllers, plugIn, unplug } from '../controllers/index.ts';
import { presentInterfaces } from '../controllers/ports.ts';

const listener = { deviceChanged: vi.fn<SdkListener['deviceChanged']>(), firmwareProgress: vi.fn() };
const sdkBuild1 = bindBuild1(await openSdk(build1, listener));
const sdkBuild2 = bindBuild2(await openSdk(build2, listener));

afterEach(async () => {
  forgetControllers();
  await new Promise(setImmediate);
  vi.clearAllMocks();
});

const arrivals = () => listener.deviceChanged.mock.calls.map(([change]) => change);

/** Plugs in a controller, and returns its handle. */
async function connect(model: string, mode = 'Wired') {
  const entry = plugIn({ model, mode });
  await expect.poll(() => arrivals().length).toBeGreaterThan(0);
  return { entry, handle: arrivals()[0]!.handle };
}

const memory = (): Record<string, string> => ask('GET /controllers/ID/memory') as Record<string, string>;
const changes = (before: Record<string, string>): string[] => {
  const after = memory();
  return Object.keys(after).filter((name) => after[name] !== before[name]);
};

const steps = [
  { key: 'CRO', hold: 80, delay: 160 },
  { key: 'TRI', hold: 40, delay: 0 },
];
const profileEdits: PlainObject = {
  KeyProfiles: {
    CIR: { key: { keyType: 'Mapped', keyName: 'CRO', mapKeys: ['CRO'] } },
    FL1: { key: { keyType: 'Macro', keyName: 'Macro', mapKeys: [] }, macro: { steps } },
    L2: { deadzone: { endDeadzone: 90 } },
  },
  Sticks: { Right: { curve: { curvature: 70 } } },
  BasicInfo: { motor: { leftMotor: 1 } },
};

const curve = 'StickCurveHSV 1';
const key = 'KeyMappingHSV';

it.each([
  ['Z9Pro', sdkBuild1, sectionsBuild1({ maxMacroSteps: 12, timeUnit: 1 }), [`${key} 0`, `${key} 36`, curve]],
  ['Z8MPro', sdkBuild1, sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 }), [`${key} 0`, `${key} 36`, curve]],
  ['Z8M2', sdkBuild2, sectionsZ8M2, [`${key} 0`, `${key} 36`, curve]],
  ['Z9XS', sdkBuild2, sectionsZ9XS, [`${key} 0`, `${key} 36`, 'StickCurve 1']],
  ['P6S', sdkBuild2, { ...slotSectionsP6S, ...sectionsP6S }, ['KeyAdvanceMapping 0', 'StickAdvanceConfig 1']],
])('a %s accepts an edit, and keeps everything else', async (model, library: unknown, sections, places) => {
  const { handle } = await connect(model);
  const records = new SlotRecords({ library, handle }, sections);
  const profile = await records.read();
  const memoryBefore = memory();
  expect(await records.prepare(structuredClone(profile)).send()).toBe(true);
  expect(changes(memoryBefore)).toEqual([]);

  const { newValues, send } = records.prepare(profileEdits);
  expect(await send()).toBe(true);
  const changed = changes(memoryBefore).map((name) => name.replace(/^1 /, ''));
  expect(changed.sort()).toEqual([...places, 'Macro 36', 'TriggerParam 0', 'VibrateLevel'].sort());
  expect(newValues).toMatchObject(profileEdits);
  expect(await new SlotRecords({ library, handle }, sections).read()).toEqual({ ...profile, ...newValues });
});

it('writes all records that depend on one value, even if replies get lost', async () => {
  const { handle } = await connect('Z8MPro');
  const records = new SlotRecords(
    { library: sdkBuild1, handle },
    sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 }),
  );
  await records.read(['Light', 'Sticks']);
  const before = memory();
  ask('POST /controllers/ID/faults', { dropReplies: 2 });
  // The brightness is also stored in the record of the panel's light, and the outline in those of four keys.
  const wheel = { advanceMap: { outputType: 3, wheelMapping: { outline: 'CRO' } } };
  const edits = { Light: { light: { brightness: 20 } }, Sticks: { Left: wheel } };
  expect(await records.prepare(edits).send()).toBe(true);
  const outline = [24, 25, 26, 27].map((code) => `${key} ${code}`);
  expect(changes(before).sort()).toEqual(
    [...outline, 'LightColorHSV 4', 'LightParam', 'StickMapping 0'].sort(),
  );
});

it('lets the light of the panel follow a brightness that is set on the controller during an edit', async () => {
  const { handle } = await connect('Z8MPro');
  const records = new SlotRecords(
    { library: sdkBuild1, handle },
    sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 }),
  );
  await records.read(['Light']);
  ask('POST /controllers/ID/faults', { delayMs: 50 });
  const color = { abxy: Array(4).fill({ h: 2, s: 3, v: 4 }), home: { h: 1 } };
  const edit = records.prepare({ Light: { color } }).send();
  ask('POST /controllers/ID/change', { slot: 'LightParam', offset: 0, bytes: '14' });
  records.markStale(['Light']);
  await records.read(['Light']);
  expect(await edit).toBe(true);
  expect(memory()['LightColorHSV 4']).toMatch(/^04f0006414/);
});

it.each([
  ['Z9Pro', sdkBuild1, sectionsBuild1({ maxMacroSteps: 12, timeUnit: 1 })],
  ['Z8MPro', sdkBuild1, sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 })],
  ['Z8M2', sdkBuild2, sectionsZ8M2],
  ['Z9XS', sdkBuild2, sectionsZ9XS],
  ['P6S', sdkBuild2, slotSectionsP6S],
])(
  'the edit of a %s can be undone, even if its reply got lost',
  async (model, library: unknown, sections) => {
    const { handle } = await connect(model);
    const records = new SlotRecords({ library, handle }, sections);
    const { BasicInfo } = await records.read(['BasicInfo']);
    const before = memory();
    ask('POST /controllers/ID/faults', { dropReplies: 1 });
    const edit = records.prepare({ BasicInfo: { motor: { leftMotor: 1 } } }).send();
    await sleep(100);
    const undo = records.prepare({ BasicInfo }).send();
    expect(await Promise.all([edit, undo])).toEqual([true, true]);
    expect(changes(before)).toEqual([]);
  },
);

it('keeps what the player sets on the controller after an edit whose reply got lost', async () => {
  const { handle } = await connect('Z9Pro');
  const records = new SlotRecords(
    { library: sdkBuild1, handle },
    sectionsBuild1({ maxMacroSteps: 12, timeUnit: 1 }),
  );
  await records.read(['Sticks']);
  ask('POST /controllers/ID/faults', { commands: { SetStickMapping: { lose: 1 } } });
  const edit = records.prepare({ Sticks: { Right: { advanceMap: { cross: 20 } } } }).send();
  await expect.poll(() => memory()['StickMapping 1']).toMatch(/^0114/);
  ask('POST /controllers/ID/change', { slot: 'StickMapping 1', offset: 1, bytes: '1e' });
  expect(await edit).toBe(true);
  expect(memory()['StickMapping 1']).toMatch(/^011e/);
});

it('reads a record again if the player has changed it while it was being read', async () => {
  const { handle } = await connect('Z8M2');
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ8M2);
  ask('POST /controllers/ID/faults', { delayMs: 200 });
  const reading = records.read(['BasicInfo']);
  await sleep(50);
  ask('POST /controllers/ID/change', { slot: 'VibrateLevel', offset: 0, bytes: '19' });
  records.markStale(['BasicInfo']);
  expect(await reading).toMatchObject({ BasicInfo: { motor: { leftMotor: 3 } } });
  expect(await records.read(['BasicInfo'])).toMatchObject({ BasicInfo: { motor: { leftMotor: 1 } } });
});

it('completes an edit although the record can only be read between two tries', async () => {
  const { handle } = await connect('Z9XS');
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ9XS);
  const commands = { GetVibrateLevel: { refuse: 4 }, SetVibrateLevel: { refuse: 1 } };
  ask('POST /controllers/ID/faults', { commands });
  expect(await records.read(['BasicInfo'])).toEqual({ BasicInfo: null });
  const edit = records.prepare({ BasicInfo: { motor: { leftMotor: 1, rightMotor: 1 } } }).send();
  expect(await records.readMissing()).toBe(true);
  expect(await edit).toBe(true);
  expect(memory().VibrateLevel).toMatch(/^1919/);
});

it('keeps the bytes that no page shows if the record can be read before it is written', async () => {
  const { handle } = await connect('Z9XS');
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ9XS);
  ask('POST /controllers/ID/change', { slot: 'VibrateLevel', offset: 2, bytes: '0102' });
  ask('POST /controllers/ID/faults', { commands: { GetVibrateLevel: { refuse: 4 } } });
  expect(await records.read(['BasicInfo'])).toEqual({ BasicInfo: null });
  expect(await records.prepare({ BasicInfo: { motor: { leftMotor: 1, rightMotor: 1 } } }).send()).toBe(true);
  expect(memory().VibrateLevel).toBe('191901020000');
});

it('completes an edit although the controller refuses another one', async () => {
  const { handle } = await connect('Z8M2');
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ8M2);
  await records.read(['BasicInfo', 'GamepadInfo']);
  ask('POST /controllers/ID/faults', { commands: { SetVibrateLevel: { refuse: 100 } } });
  const edits = [{ BasicInfo: { motor: { leftMotor: 1 } } }, { GamepadInfo: { sleepTime: 5 } }];
  const answers = edits.map((edit) => records.prepare(edit).send());
  expect(await Promise.all(answers)).toEqual([false, true]);
  expect(memory()).toMatchObject({ VibrateLevel: '4b4b00000000', GamepadParam: '050001' });
});

it('simulates refused calls, lost replies and reconnecting', async () => {
  const { entry, handle } = await connect('Z8M2');
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ8M2);
  await records.read(['BasicInfo']);
  const setStrength = (leftMotor: number): Promise<boolean> =>
    records.prepare({ BasicInfo: { motor: { leftMotor } } }).send();
  const before = memory();
  ask('POST /controllers/ID/faults', { busyReplies: 10 });
  expect(await setStrength(4)).toBe(false);
  expect(changes(before)).toEqual([]);
  expect(await setStrength(4)).toBe(true);
  ask('POST /controllers/ID/faults', { dropReplies: 1 });
  expect(await records.read(['BasicInfo'])).toEqual({
    BasicInfo: { motor: expect.objectContaining({ leftMotor: 4 }) },
  });

  const after = memory();
  unplug(entry.id);
  expect(await sdkBuild2.GetVibrateLevel(handle)).toBeNull();
  plugIn({ model: 'Z8M2' });
  await expect.poll(() => arrivals().map(({ isPresent }) => isPresent)).toEqual([true, false, true]);
  expect(memory()).toEqual(after);
});

it('returns the receiver’s ids while the controller is asleep, and new handles after the computer has slept', async () => {
  const { entry, handle } = await connect('Z9XS', 'Wireless');
  ask('POST /controllers/ID/sleep');
  expect(await sdkBuild2.GetHardwareID(handle)).toMatchObject({ vendorId: makerConstants.usbVendorId });
  expect(await sdkBuild2.GetVibrateLevel(handle)).toBeNull();
  ask('POST /sleep');
  await expect.poll(() => arrivals().map(({ isPresent }) => isPresent)).toEqual([true, false, true]);
  expect(arrivals().map(({ deviceId }) => String(deviceId))).toEqual(Array(3).fill(entry.path));
  ask('POST /controllers/ID/input');
  expect(await sdkBuild2.GetVibrateLevel(handle)).toBeNull();
  expect(await sdkBuild2.GetVibrateLevel(arrivals()[2]!.handle)).toHaveLength(6);
});

it('reads a record again after a failed edit, as the controller may have accepted it', async () => {
  const { handle } = await connect('Z8M2');
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ8M2);
  await records.read(['BasicInfo']);
  const commands = { SetVibrateLevel: { lose: 1 }, GetVibrateLevel: { refuse: 100 } };
  ask('POST /controllers/ID/faults', { commands });
  expect(await records.prepare({ BasicInfo: { motor: { leftMotor: 1 } } }).send()).toBe(false);
  ask('POST /controllers/ID/faults');
  expect(await records.read(['BasicInfo'])).toMatchObject({ BasicInfo: { motor: { leftMotor: 1 } } });
});

it('reports both handles of the oldest controllers, and their ids', async () => {
  const { entry } = await connect('Z8MPro', 'Wireless');
  expect(arrivals().map(({ deviceId }) => String(deviceId))).toEqual([entry.path, entry.path]);
  const [handle = 0, forFirmware = 0] = arrivals().map((arrival) => arrival.handle);
  expect(await sdkBuild1.IsFirmwareUpdateSupported(handle)).toBe(false);
  expect(await sdkBuild1.IsFirmwareUpdateSupported(forFirmware)).toBe(true);
  expect(await sdkBuild1.GetHardwareID(handle)).toEqual({
    productId: 0x103e,
    vendorId: makerConstants.usbVendorId,
  });
  expect(await sdkBuild1.GetDeviceInfo(handle)).toMatchObject({ 0: 3, 1: 1, 2: 19, 9: 80, 10: 0 });
  expect((await sdkBuild1.GetVersion(handle, 2))?.slice(6, 10)).toEqual(Uint8Array.of(2, 0x50, 0x91, 0x7a));
});

it('reports nothing after it was released', async () => {
  const others = { deviceChanged: vi.fn() };
  const released = await openSdk(build2, others);
  const { entry } = await connect('Z9XS');
  await expect.poll(() => others.deviceChanged.mock.calls).toHaveLength(1);
  released.release();
  unplug(entry.id);
  await connect('P6S');
  await expect.poll(() => arrivals()).toHaveLength(3);
  expect(others.deviceChanged).toHaveBeenCalledOnce();
});

it('distinguishes the open slot from the one that is read', async () => {
  const { handle } = await connect('P6S');
  const select = (slot: number) => sdkBuild2.executeP6S([252, 2], Uint8Array.of(slot));
  const sections = { ...slotSectionsP6S, name: slotNameP6S(4) };
  const device = { library: sdkBuild2, handle };
  const records = new SlotRecords(device, sections);
  await select(2);
  await records.read(['DPad']);
  const before = memory();
  const change = { DPad: { dpadDiagonalLockEnable: true, swapDPad2LS: false } };
  await records.prepare(change).send();
  expect(changes(before)).toEqual(['3 DPadParam']);
  expect((await sdkBuild2.executeP6S([252, 0], Uint8Array.of(0)))?.[0]).toBe(0);
  await records.read(['name']);
  for (const [typed = '', name] of [
    ['Schicht ä', 'Schicht ä'],
    ['x'.repeat(40), 'x'.repeat(32)],
  ]) {
    await records.prepare({ name: typed }).send();
    expect(await new SlotRecords(device, sections).read(['name'])).toEqual({ name });
  }
});

it('runs a firmware update to its end, or to an error', async () => {
  const { handle } = await connect('Z9XS');
  const update = () => sdkBuild2.UpdateFirmware(handle, 1, Uint8Array.of(1), 1, null, 0);
  ask('POST /controllers/ID/faults', { updateStatus: -13 });
  expect(await update()).toBe(1);
  await expect.poll(() => listener.firmwareProgress.mock.lastCall).toEqual([60, -13]);
  ask('POST /controllers/ID/faults');
  await update();
  await expect.poll(() => listener.firmwareProgress.mock.lastCall).toEqual([100, 0]);
  await expect.poll(() => listener.deviceChanged.mock.lastCall?.[0].isPresent).toBe(false);
});

it('records a macro from the keys that are pressed, and calibrates', async () => {
  const { handle } = await connect('Z8M2');
  const before = memory();
  await sdkBuild2.RecordMacro(handle, 36, 0);
  ask('POST /controllers/ID/input', { press: ['CRO'] });
  ask('POST /controllers/ID/input', { release: ['CRO'], press: ['TRI'] });
  ask('POST /controllers/ID/input', { release: ['TRI'], press: ['FL1'] });
  expect(changes(before)).toEqual(['KeyMappingHSV 36', 'Macro 36']);
  const FL1 = { key: { keyType: 'Macro' }, macro: { steps: [{ key: 'CRO' }, { key: 'TRI' }] } };
  const records = new SlotRecords({ library: sdkBuild2, handle }, sectionsZ8M2);
  expect(await records.read(['KeyProfiles'])).toMatchObject({ KeyProfiles: { FL1 } });
  await sdkBuild2.SetCustomCalibration(handle, 0, 4);
  for (let pulls = 0; pulls < 4; pulls++)
    for (const LeftTrigger of [0, 255]) ask('POST /controllers/ID/input', { LeftTrigger });
  expect(await sdkBuild2.GetCustomCalibration(handle)).toEqual({ status: 1, passedBits: 4 });
});

const VIBRATE = { oldest: [7, 7, 10, 4, 100, 50, 0, 0], newer: [0, 4, 100, 8, 50, 8, 0, 8, 0, 8] };

it.each([
  {
    model: 'Z9Pro',
    library: sdkBuild1,
    usagePage: 65440,
    number: 1,
    keysAt: 10,
    CIR: 1,
    CRO: 2,
    mapping: { slot: 'KeyMappingHSV 0', offset: 13, bytes: '01' },
    vibrate: VIBRATE.oldest,
    isChangeReport: (report: Uint8Array) => report[1] === 5 && report[4] === 1 << 4,
  },
  {
    model: 'P6S',
    library: sdkBuild2,
    usagePage: 65402,
    number: 2,
    keysAt: 4,
    CIR: 2,
    CRO: 1,
    mapping: { slot: '1 KeyAdvanceMapping 0', offset: 1, bytes: '010101' },
    vibrate: VIBRATE.newer,
    isChangeReport: (report: Uint8Array) => report[36] === 1,
  },
])('a $model reports its input and the changes of its player beside the library', async (expected) => {
  const { model, library, usagePage, number, keysAt, CIR, CRO, mapping, vibrate, isChangeReport } = expected;
  const { handle } = await connect(model);
  const device = presentInterfaces().find(({ usage, interface: place }) => usage === 1 && place === number);
  expect(device).toMatchObject({ usagePage });
  const reports: Uint8Array[] = [];
  const onReport = (report: Uint8Array): unknown => reports.push(report);
  const hid = await openHid(device!.path!, onReport, () => undefined);
  await library.SetGamepadStateReport(handle, 2);
  const keys = () => reports.at(-1)?.[keysAt];
  ask('POST /controllers/ID/input', { press: ['CIR'] });
  await expect.poll(keys).toBe(CIR);
  await library.SetVibrateLevel(handle, new Uint8Array(6));
  expect(reports.some(isChangeReport)).toBe(false);
  ask('POST /controllers/ID/change', mapping);
  await expect.poll(keys).toBe(CRO);
  expect(reports.some(isChangeReport)).toBe(true);
  await hid.write(vibrate);
  expect(ask('GET /controllers/ID/log')).toMatchObject({ vibration: [{ left: 100, right: 50 }] });
  hid.close();
});

it('opens the interface for the input once, however often that is requested', async () => {
  await connect('Z8MPro');
  const input = new VendorInterface(
    { vendorId: makerConstants.usbVendorId, productId: 0x100e },
    reportsBuild1,
  );
  const listener = { setInputReports: vi.fn(async () => true), onReport: () => undefined };
  await Promise.all([input.open(listener), input.open(listener)]);
  expect(input.isOpen).toBe(true);
  expect(listener.setInputReports.mock.calls, 'there is only one for this use').toEqual([[true]]);
  // Reading starts a moment after the interface has been opened.
  await new Promise(setImmediate);
  input.end();
});
