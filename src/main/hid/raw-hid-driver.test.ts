import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { openHid, type HidDevice } from '../devices/hid-port.ts';
import { followDevices } from '../devices/present-devices.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { familyZ9CE } from './families/z9ce.ts';
import { familyH5ProCE } from './families/h5-pro-ce.ts';
import { familyV6 } from './families/v6.ts';
import { familyW4_8K } from './families/w4-8k.ts';
import type { RawHidFamily } from './families/family.ts';
import { RawHidDriver } from './raw-hid-driver.ts';

vi.mock('../devices/hid-port.ts', () => ({ openHid: vi.fn() }));

const WIRELESS_W4_8K = { vendorId: 0x7a1e, productId: 0x109f };
/** The codes of reports that the program sends. */
const VERSION = 9;
const WRITE = 3;
const SWITCH = 7;
const RECORD = 22;

/** The prompts and device events that the page has got. */
let pageEvents: unknown[] = [];
/** The reports that the program has sent to the controller. */
let written: number[][] = [];
/** The codes of reports to which the controller doesn't reply. */
let ignored: number[] = [];
/** What the simulated controller replies when it's asked for its firmware or its slot. */
let firmware: string;
let activeSlot: number;
/** Sends a report of the controller to the program. */
let send: (...bytes: number[]) => void;
const reply = (...bytes: number[]): void => send(16, ...bytes);

/** Replies like a controller whose images hold nothing but zeros. */
function replyTo([, command = 0, slot = 0, high = 0, low = 0, length = 0]: readonly number[]): void {
  if (ignored.includes(command)) return;
  if (command === 4 || command === 16) reply(command + 1, slot, high, low, length);
  if (command === VERSION) reply(10, 0, 0, ...Buffer.from(firmware));
  if (command === SWITCH) activeSlot = slot;
  if (command === 11) reply(12, activeSlot);
  if (command === WRITE || command === SWITCH) reply(6, 0);
}

function plugIn(
  family: RawHidFamily,
  path: string,
  ids = WIRELESS_W4_8K,
): { driver: RawHidDriver; loaded: Promise<void> } {
  const driver = new RawHidDriver(family, path);
  return { driver, loaded: driver.loadProfile({ path, ...ids } as HidDevice) };
}

const device = (path: string): DeviceRecord => findDevice(appStore.state.AppModel, path)!;

beforeAll(() => {
  vi.useFakeTimers();
  hidTransport.start();
  followDevices();
  deviceEventEmitter.on('promptMsg', (prompt) => pageEvents.push(prompt));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, payload }) =>
    pageEvents.push([eventName, payload]),
  );
});

function connectAll(): void {
  vi.mocked(openHid).mockImplementation(async (_path, onReport) => {
    send = (...bytes) => onReport(Object.assign(new Uint8Array(64), bytes));
    return {
      async write(bytes) {
        written.push([...bytes]);
        setTimeout(() => replyTo(bytes), 1);
      },
      close() {},
    };
  });
}

beforeEach(() => {
  [pageEvents, written, ignored, firmware, activeSlot] = [[], [], [], '112', 1];
  connectAll();
});
afterEach(() => {
  for (const { deviceId } of appStore.getters.getDevices) hidTransport.close(deviceId);
});

it.each<[string, RawHidFamily, () => void]>([
  ['cannot be opened', familyZ9CE, () => vi.mocked(openHid).mockRejectedValue('busy')],
  ['does not answer', familyH5ProCE, () => ignored.push(4, 16)],
  ['does not tell its firmware', familyW4_8K, () => ignored.push(VERSION)],
])('fails to load a controller that %s, and loads it later', async (path, family, prepare) => {
  prepare();
  const { driver, loaded } = plugIn(family, path);
  const rejection = expect(loaded).rejects.toBeDefined();
  await vi.advanceTimersByTimeAsync(10_000);
  await rejection;
  expect(device(path)).toBeUndefined();

  ignored = [];
  connectAll();
  const secondLoad = driver.loadProfile({ path, ...WIRELESS_W4_8K } as HidDevice);
  await vi.advanceTimersByTimeAsync(10_000);
  await secondLoad;
  expect(device(path)).toMatchObject({ profile4: { KeyProfiles: {} } });
  driver.destroy(false);
});

it('reads a whole image although one reply holds less than was requested', async () => {
  const [SECOND_OFFSET, SHORT_LENGTH] = [58, 6 + 20];
  vi.mocked(openHid).mockImplementationOnce(async (_path, onReport) => ({
    async write([, command = 0, ...range]) {
      const isShort = command === 4 && range[2] === SECOND_OFFSET && !written.length;
      if (isShort) written.push([command]);
      send = (...bytes) => onReport(Object.assign(new Uint8Array(isShort ? SHORT_LENGTH : 64), bytes));
      setTimeout(() => replyTo([15, command, ...range]), 1);
    },
    close() {},
  }));
  const { driver, loaded } = plugIn(familyV6, 'short');
  await vi.advanceTimersByTimeAsync(5000);
  await loaded;
  expect(device('short').profile1).toMatchObject({ KeyProfiles: {} });
  driver.destroy(true);
});

it('sends nothing more to a controller that is unplugged while it is read', async () => {
  const { driver, loaded } = plugIn(familyZ9CE, 'gone');
  await vi.advanceTimersByTimeAsync(500);
  driver.destroy(true);
  const reads = written.length;
  const rejection = expect(loaded).rejects.toThrow('did not come whole');
  await vi.advanceTimersByTimeAsync(10_000);
  await rejection;
  expect(written).toHaveLength(reads);
});

describe('a W4_8K', () => {
  const deviceId = 'W4_8K';
  let driver: RawHidDriver;

  beforeEach(async () => {
    ({ driver } = plugIn(familyW4_8K, deviceId));
    await vi.advanceTimersByTimeAsync(5000);
    [pageEvents, written] = [[], []];
  });
  afterEach(async () => {
    driver.destroy(false);
    await vi.advanceTimersByTimeAsync(5000);
  });

  it('changes nothing when a value of an edit is too large to be stored', async () => {
    const before = structuredClone(device(deviceId));
    const Sticks = { Left: { deadzone: { beginDeadzone: 70_000 } } };
    deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, { deviceId, properties: { Sticks } });
    await vi.advanceTimersByTimeAsync(1000);
    expect(device(deviceId)).toEqual(before);
    expect(written.filter(([, command]) => command === WRITE)).toEqual([]);
  });

  it('copies the last slot before the Shift layer to that layer, except for its name', async () => {
    for (const [profileIndex, ProfileName, leftMotor] of [
      [3, 'Third', 2],
      ['Shift', 'Layer', 1],
    ] as const) {
      const properties = { ProfileName, BasicInfo: { motor: { leftMotor } } };
      deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, {
        deviceId,
        profileIndex,
        properties,
      });
      deviceEventEmitter.emitDevice('reqSwitchProfile', deviceId, { deviceId, profileIndex });
    }
    await vi.advanceTimersByTimeAsync(1000);
    written.length = 0;
    deviceEventEmitter.emitDevice('syncFromMasterProfile', deviceId);
    await vi.advanceTimersByTimeAsync(5000);
    // All settings are sent, as the Shift layer can have changed while the controller was asleep.
    const writes = written.filter(([, command]) => command === WRITE);
    const bytesSent = writes.reduce((total, [, , , , , length = 0]) => total + length, 0);
    const [, ...otherSizes] = familyW4_8K.profiles.valueSizes;
    expect(bytesSent).toBe(otherSizes.reduce((total, size) => total + size, 0));
    const copied = { ProfileName: 'Layer', BasicInfo: { motor: { leftMotor: 2 } } };
    expect(device(deviceId).profileShift).toMatchObject(copied);
    const title = { key: 'ProfileTitle', args: ['3'] };
    expect(pageEvents).toEqual([{ key: 'SyncFromMasterProfileSuccess', args: [title] }]);
  });

  it('undoes an edit that the controller does not store, says so, and never sends it later', async () => {
    const setMotor = (leftMotor: number, rightMotor: number): void =>
      deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, {
        deviceId,
        properties: { BasicInfo: { motor: { leftMotor, rightMotor } } },
      });
    ignored = [WRITE];
    setMotor(3, 0);
    expect(device(deviceId).profile1).toMatchObject({ BasicInfo: { motor: { leftMotor: 3 } } });
    await vi.advanceTimersByTimeAsync(1);
    // The reply to a heartbeat confirms no edit.
    reply(242);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(device(deviceId).profile1).toMatchObject({ BasicInfo: { motor: { leftMotor: 0 } } });
    expect(pageEvents).toEqual(['PleaseReconnectDevice']);

    [ignored, written] = [[], []];
    setMotor(0, 2);
    await vi.advanceTimersByTimeAsync(5000);
    const RIGHT_MOTOR = 33;
    expect(written[0]!.slice(0, 7)).toEqual([15, WRITE, 1, 0, RIGHT_MOTOR, 1, 50]);
    expect(written.filter(([, command]) => command === WRITE)).toHaveLength(1);
  });

  it('drops a pending edit when the player changes the same value on the controller', async () => {
    const [RESOLUTION, REFRESH] = [48, 16];
    const setTo = (stickResolution: number) => ({ BasicInfo: { extend: { stickResolution } } });
    ignored = [REFRESH];
    deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, { deviceId, properties: setTo(1) });
    reply(15, 1, 0, RESOLUTION, 0, 1);
    await vi.advanceTimersByTimeAsync(10);
    reply(REFRESH + 1, 1, 0, RESOLUTION, 1, 2);
    await vi.advanceTimersByTimeAsync(5000);
    expect(device(deviceId).profile1).toMatchObject(setTo(2));
    expect(written.filter(([, command]) => command === WRITE)).toEqual([]);
  });

  it('shows the previous slot again when the controller does not switch', async () => {
    ignored = [SWITCH];
    deviceEventEmitter.emitDevice('reqSwitchProfile', deviceId, { deviceId, profileIndex: 2 });
    expect(device(deviceId).currentProfileIndex).toBe(2);
    await vi.advanceTimersByTimeAsync(5000);
    expect(device(deviceId).currentProfileIndex).toBe(1);
    expect(pageEvents).toEqual(['ReportRateSwitchFailed']);
  });

  it.each([
    [[], { type: 'Motion' }, true],
    [[], { profileIndex: 'Light', properties: { Light: { StandbyTime: 7 } } }, true],
    [[WRITE], { type: 'Motion' }, false],
  ] as const)(
    'without replies to %j, the reset %j succeeds only if the controller stores it',
    async (ignoredCodes, request, success) => {
      const [reset] = deviceEventEmitter.resetListeners(deviceId);
      const Motion = { Aim: { orientation: 2 } };
      deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, {
        deviceId,
        properties: { Motion },
      });
      await vi.advanceTimersByTimeAsync(1000);
      ignored = [...ignoredCodes];
      // The second reset begins before the first has ended.
      const results = Promise.all([1, 2].map(() => reset!({ deviceId, ...request })));
      await vi.advanceTimersByTimeAsync(10_000);
      expect(await results).toMatchObject([{ success }, { success }]);
    },
  );

  it('still shows its battery after it was loaded a second time', async () => {
    const sendInput = (): void => send(18, ...Array(35).fill(0), 80);
    sendInput();
    expect(device(deviceId).state.batteryLevel).toBe(80);
    void driver.loadProfile({ path: deviceId, ...WIRELESS_W4_8K } as HidDevice);
    await vi.advanceTimersByTimeAsync(5000);
    sendInput();
    expect(device(deviceId).state.batteryLevel).toBe(80);
  });

  it('stays loaded after a reconnection, unless its firmware has changed meanwhile', async () => {
    const removed = vi.fn();
    deviceEventEmitter.on('deviceRemoved', removed);
    for (const profileIndex of [3, 'Shift'] as const)
      deviceEventEmitter.emitDevice('reqSwitchProfile', deviceId, { deviceId, profileIndex });
    await vi.advanceTimersByTimeAsync(1000);
    for (firmware of ['112', '113']) {
      expect(removed).not.toHaveBeenCalled();
      expect(device(deviceId).currentProfileIndex).toBe('Shift');
      deviceEventEmitter.emitDevice('regained', deviceId);
      await vi.advanceTimersByTimeAsync(5000);
    }
    expect(removed.mock.calls).toEqual([[deviceId]]);
  });

  it('ends a calibration when the driver is destroyed', async () => {
    const calibrate = (calType: 0 | 1) =>
      deviceEventEmitter.emitDevice('reqToCalibrate', deviceId, { deviceId, calType, calPart: 'sticks' });
    calibrate(0);
    await vi.advanceTimersByTimeAsync(100);
    driver.destroy(false);
    await vi.advanceTimersByTimeAsync(100);
    expect(written.map((report) => report.slice(0, 4))).toEqual([
      [15, 254, 0, 3],
      [15, 254, 2, 0],
    ]);
  });

  it('announces the start of a calibration once, also if one is running already', async () => {
    const [CALIBRATING, IDLE] = [0, 1];
    const sendInput = (calibration: number): void => send(18, ...Array(30).fill(0), calibration);
    const start = () =>
      deviceEventEmitter.emitDevice('reqToCalibrate', deviceId, { deviceId, calType: 0, calPart: 'sticks' });
    const announcement = ['CalibrationStateChanged', { isCalMode: true }];
    sendInput(IDLE);
    pageEvents = [];
    start();
    await vi.advanceTimersByTimeAsync(10);
    sendInput(CALIBRATING);
    await vi.advanceTimersByTimeAsync(1000);
    expect(pageEvents).toMatchObject([announcement]);
    start();
    await vi.advanceTimersByTimeAsync(1000);
    expect(pageEvents).toMatchObject([announcement, announcement]);
    sendInput(IDLE);
  });

  it('goes on recording a macro when another controller is plugged in', async () => {
    const recordings = () => written.filter(([, command]) => command === RECORD).length;
    deviceEventEmitter.emitDevice('reqSetMacroRecordStatus', deviceId, { key: 'FR3', recordState: 1 });
    const { driver: other } = plugIn(familyW4_8K, 'another');
    await vi.advanceTimersByTimeAsync(5000);
    other.destroy(false);
    expect(recordings()).toBe(1);
    driver.destroy(false);
    await vi.advanceTimersByTimeAsync(100);
    expect(recordings()).toBe(2);
  });

  it('ends the recording of a macro after it was unplugged and is back', async () => {
    const FR3 = 34;
    /** The commands that start or end a recording, without their repetitions. */
    const recordings = () => [
      ...new Set(written.filter(([, command]) => command === RECORD).map((report) => report.join())),
    ];
    deviceEventEmitter.emitDevice('reqSetMacroRecordStatus', deviceId, { key: 'FR3', recordState: 1 });
    await vi.advanceTimersByTimeAsync(100);
    driver.destroy(true);
    await vi.advanceTimersByTimeAsync(100);
    expect(recordings()).toEqual([`15,22,${FR3},1`]);
    // Another controller of the same model may be plugged in before this one is back.
    appStore.dispatch('removeDeviceById', deviceId);
    const { driver: other } = plugIn(familyW4_8K, 'another');
    await vi.advanceTimersByTimeAsync(5000);
    other.destroy(true);
    // Another controller may also connect on the same path. So the recording is ended after each connection.
    for (let round = 0; round < 2; round++) {
      written = [];
      ({ driver } = plugIn(familyW4_8K, deviceId));
      await vi.advanceTimersByTimeAsync(5000);
      expect(recordings()).toEqual([`15,22,${FR3},0`]);
      driver.destroy(true);
    }
  });

  it('passes on its firmware, macro recordings, calibrations and a new polling rate', async () => {
    expect(device(deviceId).dfuPackageInfo).toMatchObject({
      Identifier: 'W4_8KDongle',
      ControllerFirmware: { Identifier: 'W4_8K', Version: '1.1.3', hasUpdate: true },
    });

    reply(23, 34, 0, 2);
    expect(device(deviceId).state).toMatchObject({ macroRecordState: 1, recordKey: 'FR3' });
    deviceEventEmitter.emitDevice('reqSetMacroRecordStatus', deviceId, { key: 'FR3', recordState: 2 });
    await vi.advanceTimersByTimeAsync(10);
    expect(device(deviceId).state).toMatchObject({ macroRecordState: 2, recordKey: 0 });

    for (const mode of [1, 1, 0]) send(18, ...Array(30).fill(0), mode, 2);
    reply(224);
    const parts = { LS: false, RS: true, LT: false, RT: false, Sensor: false };
    expect(pageEvents).toEqual([
      ['CalibrationStateChanged', { isCalMode: false, ...parts }],
      ['CalibrationStateChanged', { isCalMode: true, ...parts }],
      ['usbModeChanged', {}],
    ]);
  });
});
