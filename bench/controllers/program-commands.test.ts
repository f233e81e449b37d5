import { clipboard } from 'electron';
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import { findDevice } from '#common/store/devices.ts';
import { followDevices } from '#main/devices/present-devices.ts';
import { startUsbMonitoring } from '#main/devices/hot-plug.ts';
import { deviceEventEmitter, type DeviceEventName } from '#main/events/event-channels.ts';
import { registerRawHidDrivers } from '#main/hid/drivers.ts';
import { hidTransport } from '#main/hid/protocol/hid-transport.ts';
import { forwardEventsToPage } from '#main/page/page-notices.ts';
import { appStore } from '#main/store/app-store.ts';
import { untilWorkFinished } from '#main/support/before-quit.ts';
import { log } from '#main/support/log.ts';
import { ask, readImage, passTime } from './bench.fixture.ts';
import { forgetControllers, plugIn, unplug } from './index.ts';
import { controllerById } from './ports.ts';

beforeAll(async () => {
  // With the fake clock, these packages would never finish loading.
  await Promise.all([import('node-hid'), import('koffi')]);
  log.transports.console.level = false;
  vi.useFakeTimers();
  hidTransport.start();
  registerRawHidDrivers();
  forwardEventsToPage();
  followDevices();
  void startUsbMonitoring();
});
afterEach(async () => {
  forgetControllers();
  await passTime(10_000);
});

async function connect(model: string, isPlain = false, time = 5000) {
  const { id, path: deviceId } = plugIn({ model, reportRate: 100, isPlain });
  await passTime(time);
  return {
    id,
    deviceId,
    controller: controllerById(id)!,
    device: () => findDevice(appStore.state.AppModel, deviceId),
    sendEvent: (event: DeviceEventName, request: PlainObject) =>
      deviceEventEmitter.emitAny(event, deviceId, { deviceId, ...request }),
  };
}
const setCommandFaults = (commands: PlainObject, id?: string): unknown =>
  ask('POST /controllers/ID/faults', { commands }, { id });

const SHIFT = 5;
/** The position of the left motor's strength in a profile. */
const LEFT_MOTOR = 32;

/** What the program can start on a controller, and must end again. */
interface Activity {
  model: string;
  event: DeviceEventName;
  /** The code of the command. */
  code: number;
  /** The requests that start and end the activity. */
  begin: PlainObject;
  end: PlainObject;
  /** The name of the activity in `goingOn` while it is running. */
  name: string;
}
const activities: Activity[] = [
  {
    model: 'H5ProCE',
    event: 'vibrate',
    code: 32,
    begin: { left: 9, right: 0, duration: 60_000 },
    end: { left: 0, right: 0 },
    name: 'vibration',
  },
  {
    model: 'V6',
    event: 'reqSetMacroRecordStatus',
    code: 22,
    begin: { key: 'FR1', recordState: 1 },
    end: { key: 'FR1', recordState: 2 },
    name: 'recording',
  },
  {
    model: 'W4_8K',
    event: 'reqToCalibrate',
    code: 254,
    begin: { calType: 0, calPart: 'sticks' },
    end: { calType: 1 },
    name: 'calibration',
  },
  {
    model: 'V6',
    event: 'reqSetLightStatus',
    code: 13,
    begin: { isPlaying: false, frameIndex: 2 },
    end: { isPlaying: true },
    name: 'preview',
  },
  {
    model: 'Z9CE',
    event: 'reqSwitchProfile',
    code: 7,
    begin: { profileIndex: 'Shift' },
    end: { profileIndex: 3 },
    name: 'Shift',
  },
];

const faultCases = [{ refuse: 3 }, { ignore: 1 }, { lose: 1000 }, { isPlain: true, refuse: 1 }];

it.each(activities.flatMap((activity) => faultCases.map((fault) => ({ ...activity, fault }))))(
  'a $model starts and ends $event with $fault',
  async ({ model, event, code, begin, end, name, fault }) => {
    const { isPlain, ...faults } = { isPlain: false, ...fault };
    const { controller, sendEvent } = await connect(model, isPlain);
    for (const request of [begin, end]) {
      setCommandFaults({ [code]: faults });
      sendEvent(event, request);
      await passTime(2000);
      expect(controller.goingOn).toEqual(request === begin ? [name] : []);
    }
    const { length } = controller.receivedReports.entries.filter(({ bytes }) => bytes[1] === code);
    await passTime(10_000);
    expect(controller.receivedReports.entries.filter(({ bytes }) => bytes[1] === code)).toHaveLength(length);
  },
);

it.each(activities.flatMap((activity) => [false, true].map((isPlain) => ({ ...activity, isPlain }))))(
  'a $model ends $event when it reconnects, and when the program ends (plain: $isPlain)',
  async (activity) => {
    const { model, event, code, begin, name, isPlain } = activity;
    const { id, controller, sendEvent } = await connect(model, isPlain);
    sendEvent(event, begin);
    await passTime(100);
    unplug(id);
    await passTime(2000);
    expect(controller.goingOn).toEqual([name]);
    setCommandFaults({ [code]: { refuse: 1 } }, id);
    const { sendEvent: sendEventAgain } = await connect(model, isPlain);
    expect(controller.goingOn).toEqual([]);

    sendEventAgain(event, begin);
    await passTime(100);
    setCommandFaults({ [code]: { refuse: 2 } });
    deviceEventEmitter.emit('destroy');
    await passTime(3000);
    expect(controller.goingOn).toEqual([]);
  },
);

it('ends what is still running on a reconnected controller before reading it', async () => {
  const { id, controller, sendEvent } = await connect('Z9CE');
  sendEvent('vibrate', { left: 9, right: 0, duration: 60_000 });
  await passTime(100);
  unplug(id);
  await passTime(2000);
  const { device } = await connect('Z9CE', false, 500);
  expect([device(), controller.goingOn]).toEqual([undefined, []]);
});

/** Starting it again would discard what the player has done so far. */
it.each([
  ['recording', 'W4_8K', 'reqSetMacroRecordStatus', { key: 'FR3', recordState: 1 }, { recordState: 2 }],
  ['recording', 'V6', 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 }, { recordState: 2 }],
  ['calibration', 'H5ProCE', 'reqToCalibrate', { calType: 0, calPart: 'triggers' }, { calType: 1 }],
  ['calibration', 'Z9CE', 'reqToCalibrate', { calType: 0, calPart: 'motion' }, { calType: 1 }],
] as const)(
  'repeats the start of a %s on a plain %s only while it is refused',
  async (name, model, event, begin, end) => {
    const { controller, device, sendEvent } = await connect(model, true);
    const onDeviceEvent = vi.fn();
    deviceEventEmitter.on('deviceEventForward', onDeviceEvent);
    const code = name === 'recording' ? 22 : 254;
    const countSent = (): number =>
      controller.receivedReports.entries.filter(({ bytes }) => bytes[1] === code).length;
    // A plain controller may still report the previous activity as running.
    for (const refuse of [0, 2]) {
      const before = countSent();
      onDeviceEvent.mockClear();
      setCommandFaults({ [code]: { refuse } });
      sendEvent(event, begin);
      await passTime(3000);
      expect([countSent() - before, controller.goingOn]).toEqual([1 + refuse, [name]]);
      if (name === 'recording') expect(device()!.state).toMatchObject({ recordKey: begin.key });
      else expect(onDeviceEvent.mock.calls.some(([{ payload }]) => payload.isCalMode)).toBe(true);
      sendEvent(event, { ...begin, ...end });
      await passTime(3000);
      expect(controller.goingOn).toEqual([]);
      if (name === 'recording') expect(Number(device()!.state.macroRecordState)).not.toBe(1);
    }
    const { length } = controller.receivedReports.entries;
    await passTime(10_000);
    expect(controller.receivedReports.entries.slice(length).filter(({ bytes }) => bytes[1] === code)).toEqual(
      [],
    );
    deviceEventEmitter.off('deviceEventForward', onDeviceEvent);
  },
);

it.each(['Z9CE', 'H5ProCE', 'W4_8K'])('reports the progress of a calibration of a %s', async (model) => {
  const { id, sendEvent } = await connect(model);
  const onDeviceEvent = vi.fn();
  deviceEventEmitter.on('deviceEventForward', onDeviceEvent);
  sendEvent('reqToCalibrate', { calType: 0, calPart: 'triggers' });
  await passTime(500);
  for (const LeftTrigger of [255, 0, 255, 0, 255, 0, 255])
    ask('POST /controllers/ID/input', { LeftTrigger }, { id });
  await passTime(500);
  expect(onDeviceEvent.mock.lastCall![0].payload).toMatchObject({ isCalMode: true, LT: true, RT: false });
  sendEvent('reqToCalibrate', { calType: 1, calPart: 'triggers' });
  await passTime(500);
  expect(onDeviceEvent.mock.lastCall![0].payload).toMatchObject({ isCalMode: false });
  deviceEventEmitter.off('deviceEventForward', onDeviceEvent);
});

it('doesn’t repeat the end of a calibration that the input confirms, even if no reply arrives', async () => {
  const { controller, sendEvent } = await connect('H5ProCE');
  setCommandFaults({ 254: { lose: 1000 } });
  for (const calType of [0, 1]) {
    sendEvent('reqToCalibrate', { calType, calPart: 'sticks' });
    await passTime(3000);
  }
  const sentCommands = controller.receivedReports.entries.filter(({ bytes }) => bytes[1] === 254);
  expect(sentCommands.map(({ bytes }) => bytes[2])).toEqual([0, 1]);
});

it('ends what is still running on a reconnected controller, also if others have been at its port', async () => {
  const other = await connect('V6');
  const { id, controller, deviceId, sendEvent } = await connect('V6');
  sendEvent('reqSetMacroRecordStatus', { key: 'FR1', recordState: 1 });
  await passTime(100);
  unplug(id);
  unplug(other.id);
  await passTime(2000);
  await connect('W4_8K');
  expect((await connect('V6')).deviceId).toBe(deviceId);
  expect(controller.goingOn).toEqual(['recording']);
  expect((await connect('V6')).id).toBe(id);
  expect(controller.goingOn).toEqual([]);
});

it('lets the program end only when a busy controller has accepted its last command', async () => {
  const { controller, sendEvent } = await connect('V6');
  sendEvent('vibrate', { left: 9, right: 0, duration: 60_000 });
  await passTime(100);
  setCommandFaults({ 32: { refuse: 8 } });
  deviceEventEmitter.emit('destroy');
  const atEnd = untilWorkFinished()!.then(() => controller.goingOn);
  await passTime(15_000);
  expect(await atEnd).toEqual([]);
});

it.each([{ lose: 0 }, { lose: 10_000 }])(
  'loses no edit while motors are running ($lose replies lost)',
  async (fault) => {
    const { sendEvent } = await connect('H5ProCE');
    const timer = setInterval(() => sendEvent('vibrate', { left: 200, right: 0, duration: 100 }), 10);
    for (const [leftMotor, stored] of [0, 25, 50, 75, 100].entries()) {
      setCommandFaults({ 3: { refuse: 1 }, 32: fault });
      sendEvent('reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor } } } });
      await passTime(503);
      expect(readImage('1')[LEFT_MOTOR]).toBe(stored);
    }
    clearInterval(timer);
  },
);

it('loses no edit after one that was stored although its reply got lost', async () => {
  const { device, sendEvent } = await connect('H5ProCE');
  const setMotor = (leftMotor: number): void =>
    sendEvent('reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor } } } });
  // The first edit is stored, but its reply gets lost. The retry gets lost itself, and the image can only be read after
  // that.
  setCommandFaults({ 3: { lose: 1, ignore: 1 }, 16: { lose: 22 } });
  setMotor(1);
  await passTime(3000);
  expect([readImage('1')[LEFT_MOTOR], device()?.profile1?.BasicInfo?.motor.leftMotor]).toEqual([25, 3]);
  setMotor(4);
  await passTime(10_000);
  expect([readImage('1')[LEFT_MOTOR], device()?.profile1?.BasicInfo?.motor.leftMotor]).toEqual([100, 4]);
});

describe.each([false, true])('a V6 (plain: %s)', (isPlain) => {
  it.each([{ refuse: 0 }, { refuse: 1 }, { lose: 2 }])(
    'returns from the Shift layer to the slot that was selected on the controller, with %j',
    async (fault) => {
      const { controller, device, sendEvent } = await connect('V6', isPlain);
      const openSlots = () => [device()?.currentProfileIndex, controller.openSlot];
      for (const [slot, wait] of [
        [2, 3000],
        [3, 10],
        [1, 3000],
      ] as const) {
        const leftMotor = 25 * slot;
        ask('POST /controllers/ID/change', {
          slot: String(slot),
          offset: LEFT_MOTOR,
          bytes: leftMotor.toString(16),
        });
        await passTime(1000);
        setCommandFaults({ 11: fault });
        ask('POST /controllers/ID/change', { slot: String(slot) });
        await passTime(100);
        sendEvent('reqSwitchProfile', { profileIndex: 'Shift' });
        if (wait > 1000) sendEvent('syncFromMasterProfile', {});
        await passTime(wait);
        if (wait > 1000)
          expect([...openSlots(), readImage('Shift')[LEFT_MOTOR]]).toEqual(['Shift', SHIFT, leftMotor]);
        sendEvent('reqBackToLastProfile', {});
        await passTime(3000);
        expect(openSlots()).toEqual([slot, slot]);
      }
      sendEvent('reqSwitchProfile', { profileIndex: 'Shift' });
      sendEvent('reqSwitchProfile', { profileIndex: 3 });
      sendEvent('reqBackToLastProfile', {});
      await passTime(3000);
      expect(openSlots()).toEqual([3, 3]);
    },
  );

  it('shows the slot that the player has opened just after the controller had returned another one', async () => {
    const { controller, device } = await connect('V6', isPlain, 0);
    while (controller.receivedReports.entries.at(-1)?.bytes[1] !== 11) await passTime(1);
    ask('POST /controllers/ID/change', { slot: '3' });
    await passTime(5000);
    expect([device()?.currentProfileIndex, controller.openSlot]).toEqual([3, 3]);
  });

  it('leaves the Shift layer when the player has left it both on the controller and on the page', async () => {
    const { controller, device, sendEvent } = await connect('V6', isPlain);
    sendEvent('reqSwitchProfile', { profileIndex: 'Shift' });
    await passTime(1000);
    setCommandFaults({ 11: { lose: 2 } });
    ask('POST /controllers/ID/change', { slot: '2' });
    await passTime(10);
    sendEvent('reqBackToLastProfile', {});
    expect(device()?.currentProfileIndex).toBe(1);
    await passTime(5000);
    expect([device()?.currentProfileIndex, controller.openSlot]).toEqual([2, 2]);
  });
});

it.each(['Z9CE', 'W4_8K'])(
  'stores all of a pasted profile, though its polling rate restarts the %s',
  async (model) => {
    const { path: deviceId } = plugIn({ model });
    await passTime(5000);
    const pastedProfile = {
      BasicInfo: { extend: { reportRate: 5 } },
      Sticks: { Right: { advanceMap: { axisRatio: 70 } } },
    };
    clipboard.writeText(JSON.stringify(pastedProfile));
    deviceEventEmitter.emitAny('reqImportProfileClipboard', deviceId, { profileIndex: 1 });
    await passTime(5000);
    expect(findDevice(appStore.state.AppModel, deviceId)?.profile1).toMatchObject(pastedProfile);
  },
);
