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
const VERSION = 9;
const WRITE = 3;
const SWITCH = 7;
const RECORD = 22;

/** What the page hears, and the reports that the controller gets. */
let heard: unknown[] = [];
let written: number[][] = [];
/** Commands that the controller leaves without an answer. */
let ignored: number[] = [];
let firmware: string;
let openSlot: number;
let send: (...bytes: number[]) => void;
const reply = (...bytes: number[]): void => send(16, ...bytes);

/** A controller whose images hold nothing but zeros. */
function answer([, command = 0, slot = 0, high = 0, low = 0, length = 0]: readonly number[]): void {
  if (ignored.includes(command)) return;
  if (command === 4 || command === 16) reply(command + 1, slot, high, low, length);
  if (command === VERSION) reply(10, 0, 0, ...Buffer.from(firmware));
  if (command === SWITCH) openSlot = slot;
  if (command === 11) reply(12, openSlot);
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
  deviceEventEmitter.on('promptMsg', (prompt) => heard.push(prompt));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, payload }) => heard.push([eventName, payload]));
});

function answerAll(): void {
  vi.mocked(openHid).mockImplementation(async (_path, onReport) => {
    send = (...bytes) => onReport(Object.assign(new Uint8Array(64), bytes));
    return {
      async write(bytes) {
        written.push([...bytes]);
        setTimeout(() => answer(bytes), 1);
      },
      close() {},
    };
  });
}

beforeEach(() => {
  [heard, written, ignored, firmware, openSlot] = [[], [], [], '112', 1];
  answerAll();
});
afterEach(() => {
  for (const { deviceId } of appStore.getters.getDevices) hidTransport.close(deviceId);
});

it.each<[string, RawHidFamily, () => void]>([
  ['cannot be opened', familyZ9CE, () => vi.mocked(openHid).mockRejectedValue('busy')],
  ['does not answer', familyH5ProCE, () => ignored.push(4, 16)],
  ['answers all but one', familyW4_8K, () => ignored.push(VERSION)],
])('fails to load a controller that %s, and loads it later', async (way, family, prepare) => {
  prepare();
  const { driver, loaded } = plugIn(family, way);
  const failure = expect(loaded).rejects.toBeDefined();
  await vi.advanceTimersByTimeAsync(10_000);
  await failure;
  expect(device(way)).toBeUndefined();

  ignored = [];
  answerAll();
  const again = driver.loadProfile({ path: way, ...WIRELESS_W4_8K } as HidDevice);
  await vi.advanceTimersByTimeAsync(10_000);
  await again;
  expect(device(way)).toMatchObject({ profile4: { KeyProfiles: {} } });
  driver.destroy(false);
});

it('reads a slot whole although one of its parts came short', async () => {
  const [SECOND, HELD] = [58, 6 + 20];
  vi.mocked(openHid).mockImplementationOnce(async (_path, onReport) => ({
    async write([, command = 0, ...place]) {
      const isShort = command === 4 && place[2] === SECOND && !written.length;
      if (isShort) written.push([command]);
      send = (...bytes) => onReport(Object.assign(new Uint8Array(isShort ? HELD : 64), bytes));
      setTimeout(() => answer([15, command, ...place]), 1);
    },
    close() {},
  }));
  const { driver, loaded } = plugIn(familyV6, 'short');
  await vi.advanceTimersByTimeAsync(5000);
  await loaded;
  expect(device('short').profile1).toMatchObject({ KeyProfiles: {} });
  driver.destroy(true);
});

it('sends nothing more to a controller that was pulled out while it was read', async () => {
  const { driver, loaded } = plugIn(familyZ9CE, 'gone');
  await vi.advanceTimersByTimeAsync(500);
  driver.destroy(true);
  const reads = written.length;
  const failure = expect(loaded).rejects.toThrow('did not come whole');
  await vi.advanceTimersByTimeAsync(10_000);
  await failure;
  expect(written).toHaveLength(reads);
});

describe('a W4_8K', () => {
  const deviceId = 'W4_8K';
  let driver: RawHidDriver;

  beforeEach(async () => {
    ({ driver } = plugIn(familyW4_8K, deviceId));
    await vi.advanceTimersByTimeAsync(5000);
    [heard, written] = [[], []];
  });
  afterEach(async () => {
    driver.destroy(false);
    await vi.advanceTimersByTimeAsync(5000);
  });

  it('stays as it is when it has no room for an edit', async () => {
    const before = structuredClone(device(deviceId));
    const Sticks = { Left: { deadzone: { beginDeadzone: 70_000 } } };
    deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, { deviceId, properties: { Sticks } });
    await vi.advanceTimersByTimeAsync(1000);
    expect(device(deviceId)).toEqual(before);
    expect(written.filter(([, command]) => command === WRITE)).toEqual([]);
  });

  it('copies the slot that the user came from to the Shift layer, but not its name', async () => {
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
    deviceEventEmitter.emitDevice('syncFromMasterProfile', deviceId);
    await vi.advanceTimersByTimeAsync(5000);
    const copied = { ProfileName: 'Layer', BasicInfo: { motor: { leftMotor: 2 } } };
    expect(device(deviceId).profileShift).toMatchObject(copied);
    const title = { key: 'ProfileTitle', args: ['3'] };
    expect(heard).toEqual([{ key: 'SyncFromMasterProfileSuccess', args: [title] }]);
  });

  it('shows and tells it when an edit is not taken, and never makes it later', async () => {
    const setMotor = (leftMotor: number, rightMotor: number): void =>
      deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, {
        deviceId,
        properties: { BasicInfo: { motor: { leftMotor, rightMotor } } },
      });
    ignored = [WRITE];
    setMotor(3, 0);
    expect(device(deviceId).profile1).toMatchObject({ BasicInfo: { motor: { leftMotor: 3 } } });
    await vi.advanceTimersByTimeAsync(1);
    // Answers a heartbeat, and no edit.
    reply(242);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(device(deviceId).profile1).toMatchObject({ BasicInfo: { motor: { leftMotor: 0 } } });
    expect(heard).toEqual(['PleaseReconnectDevice']);

    [ignored, written] = [[], []];
    setMotor(0, 2);
    await vi.advanceTimersByTimeAsync(5000);
    const RIGHT_MOTOR = 33;
    expect(written[0]!.slice(0, 7)).toEqual([15, WRITE, 1, 0, RIGHT_MOTOR, 1, 50]);
    expect(written.filter(([, command]) => command === WRITE)).toHaveLength(1);
  });

  it('takes what the player sets on the controller for newer than an edit that waits', async () => {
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

  it('goes back to the slot where the controller is when that does not switch', async () => {
    ignored = [SWITCH];
    deviceEventEmitter.emitDevice('reqSwitchProfile', deviceId, { deviceId, profileIndex: 2 });
    expect(device(deviceId).currentProfileIndex).toBe(2);
    await vi.advanceTimersByTimeAsync(5000);
    expect(device(deviceId).currentProfileIndex).toBe(1);
    expect(heard).toEqual(['ReportRateSwitchFailed']);
  });

  it.each([
    [[], { type: 'Motion' }, true],
    [[], { profileIndex: 'Light', properties: { Light: { StandbyTime: 7 } } }, true],
    [[WRITE], { type: 'Motion' }, false],
  ] as const)(
    'ignores %j: a reset of %j is told as done only when it is',
    async (commands, what, success) => {
      const [reset] = deviceEventEmitter.resetListeners(deviceId);
      const Motion = { Aim: { orientation: 2 } };
      deviceEventEmitter.emitDevice('reqSetProfileByProperty', deviceId, {
        deviceId,
        properties: { Motion },
      });
      await vi.advanceTimersByTimeAsync(1000);
      ignored = [...commands];
      // The second one comes before the first is through.
      const results = Promise.all([1, 2].map(() => reset!({ deviceId, ...what })));
      await vi.advanceTimersByTimeAsync(10_000);
      expect(await results).toMatchObject([{ success }, { success }]);
    },
  );

  it('still shows its battery when it is read anew after an update', async () => {
    const tellInput = (): void => send(18, ...Array(35).fill(0), 80);
    tellInput();
    expect(device(deviceId).state.batteryLevel).toBe(80);
    void driver.loadProfile({ path: deviceId, ...WIRELESS_W4_8K } as HidDevice);
    await vi.advanceTimersByTimeAsync(5000);
    tellInput();
    expect(device(deviceId).state.batteryLevel).toBe(80);
  });

  it('stays when the way to it was lost, and comes anew when it was updated elsewhere meanwhile', async () => {
    const left = vi.fn();
    deviceEventEmitter.on('deviceRemoved', left);
    for (const profileIndex of [3, 'Shift'] as const)
      deviceEventEmitter.emitDevice('reqSwitchProfile', deviceId, { deviceId, profileIndex });
    await vi.advanceTimersByTimeAsync(1000);
    for (firmware of ['112', '113']) {
      expect(left).not.toHaveBeenCalled();
      expect(device(deviceId).currentProfileIndex).toBe('Shift');
      deviceEventEmitter.emitDevice('regained', deviceId);
      await vi.advanceTimersByTimeAsync(5000);
    }
    expect(left.mock.calls).toEqual([[deviceId]]);
  });

  it('leaves no calibration behind', async () => {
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

  it('goes on recording a macro when another one comes', async () => {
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

  it('has ended the recording of a macro when it comes back', async () => {
    const FR3 = 34;
    /** However often it was told. */
    const recordings = () => [
      ...new Set(written.filter(([, command]) => command === RECORD).map((report) => report.join())),
    ];
    deviceEventEmitter.emitDevice('reqSetMacroRecordStatus', deviceId, { key: 'FR3', recordState: 1 });
    await vi.advanceTimersByTimeAsync(100);
    driver.destroy(true);
    await vi.advanceTimersByTimeAsync(100);
    expect(recordings()).toEqual([`15,22,${FR3},1`]);
    // Another one of its model can come first.
    appStore.dispatch('removeDeviceById', deviceId);
    const { driver: other } = plugIn(familyW4_8K, 'another');
    await vi.advanceTimersByTimeAsync(5000);
    other.destroy(true);
    // And by its way.
    for (let comings = 0; comings < 2; comings++) {
      written = [];
      ({ driver } = plugIn(familyW4_8K, deviceId));
      await vi.advanceTimersByTimeAsync(5000);
      expect(recordings()).toEqual([`15,22,${FR3},0`]);
      driver.destroy(true);
    }
  });

  it('tells its firmware, its macros, its calibration and its new polling rate', async () => {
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
    expect(heard).toEqual([
      ['CalibrationStateChanged', { isCalMode: false, ...parts }],
      ['CalibrationStateChanged', { isCalMode: true, ...parts }],
      ['usbModeChanged', {}],
    ]);
  });
});
