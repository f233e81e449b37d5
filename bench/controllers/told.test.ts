import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import type { PlainRecord } from '#common/plain-data.ts';
import { findDevice } from '#common/store/devices.ts';
import { followDevices } from '#main/devices/present-devices.ts';
import { startUsbMonitoring } from '#main/devices/hot-plug.ts';
import { deviceEventEmitter, type DeviceEventName } from '#main/events/event-channels.ts';
import { registerRawHidDrivers } from '#main/hid/drivers.ts';
import { hidTransport } from '#main/hid/protocol/hid-transport.ts';
import { startWindowBridge } from '#main/page/page-notices.ts';
import { appStore } from '#main/store/app-store.ts';
import { untilFinished } from '#main/support/before-quit.ts';
import { log } from '#main/support/log.ts';
import { ask, image, pass } from './bench.fixture.ts';
import { forgetControllers, plugIn, unplug } from './index.ts';
import { controllerOf } from './ports.ts';

beforeAll(async () => {
  // With the clock standing still, they would never be loaded.
  await Promise.all([import('node-hid'), import('koffi')]);
  log.transports.console.level = false;
  vi.useFakeTimers();
  hidTransport.start();
  registerRawHidDrivers();
  startWindowBridge();
  followDevices();
  void startUsbMonitoring();
});
afterEach(async () => {
  forgetControllers();
  await pass(10_000);
});

async function connect(model: string, isPlain = false, time = 5000) {
  const { id, path: deviceId } = plugIn({ model, reportRate: 100, isPlain });
  await pass(time);
  return {
    id,
    deviceId,
    controller: controllerOf(id)!,
    device: () => findDevice(appStore.state.AppModel, deviceId),
    tell: (event: DeviceEventName, request: PlainRecord) =>
      deviceEventEmitter.emitAny(event, deviceId, { deviceId, ...request }),
  };
}
const misbehave = (commands: PlainRecord, id?: string): unknown =>
  ask('POST /controllers/ID/faults', { commands }, '', id);

const SHIFT = 5;
/** Where a profile has its strength. */
const LEFT_MOTOR = 32;

interface Undertaking {
  model: string;
  event: DeviceEventName;
  code: number;
  begin: PlainRecord;
  end: PlainRecord;
  /** While it goes on. */
  name: string;
}
const undertakings: Undertaking[] = [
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

const manners = [{ refuse: 3 }, { ignore: 1 }, { lose: 1000 }, { isPlain: true, refuse: 1 }];

it.each(undertakings.flatMap((undertaking) => manners.map((fault) => ({ ...undertaking, fault }))))(
  'a $model begins and ends $event with $fault',
  async ({ model, event, code, begin, end, name, fault }) => {
    const { isPlain, ...faults } = { isPlain: false, ...fault };
    const { controller, tell } = await connect(model, isPlain);
    for (const request of [begin, end]) {
      misbehave({ [code]: faults });
      tell(event, request);
      await pass(2000);
      expect(controller.goingOn).toEqual(request === begin ? [name] : []);
    }
    const { length } = controller.reports.entries.filter(({ bytes }) => bytes[1] === code);
    await pass(10_000);
    expect(controller.reports.entries.filter(({ bytes }) => bytes[1] === code)).toHaveLength(length);
  },
);

it.each(undertakings.flatMap((undertaking) => [false, true].map((isPlain) => ({ ...undertaking, isPlain }))))(
  'a $model ends $event when it is back, and with the program (plain: $isPlain)',
  async (one) => {
    const { model, event, code, begin, name, isPlain } = one;
    const { id, controller, tell } = await connect(model, isPlain);
    tell(event, begin);
    await pass(100);
    unplug(id);
    await pass(2000);
    expect(controller.goingOn).toEqual([name]);
    misbehave({ [code]: { refuse: 1 } }, id);
    const { tell: tellAgain } = await connect(model, isPlain);
    expect(controller.goingOn).toEqual([]);

    tellAgain(event, begin);
    await pass(100);
    misbehave({ [code]: { refuse: 2 } });
    deviceEventEmitter.emit('destroy');
    await pass(3000);
    expect(controller.goingOn).toEqual([]);
  },
);

it('ends what goes on in a controller that was pulled out before it reads that', async () => {
  const { id, controller, tell } = await connect('Z9CE');
  tell('vibrate', { left: 9, right: 0, duration: 60_000 });
  await pass(100);
  unplug(id);
  await pass(2000);
  const { device } = await connect('Z9CE', false, 500);
  expect([device(), controller.goingOn]).toEqual([undefined, []]);
});

/** Begun anew, it would lose what the player has done by then. */
it.each([
  ['recording', 'W4_8K', 'reqSetMacroRecordStatus', { key: 'FR3', recordState: 1 }, { recordState: 2 }],
  ['recording', 'V6', 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 }, { recordState: 2 }],
  ['calibration', 'H5ProCE', 'reqToCalibrate', { calType: 0, calPart: 'triggers' }, { calType: 1 }],
  ['calibration', 'Z9CE', 'reqToCalibrate', { calType: 0, calPart: 'motion' }, { calType: 1 }],
] as const)(
  'begins a %s once on a plain %s, as often as that refuses',
  async (name, model, event, begin, end) => {
    const { controller, device, tell } = await connect(model, true);
    const hear = vi.fn();
    deviceEventEmitter.on('deviceEventForward', hear);
    const code = name === 'recording' ? 22 : 254;
    const sent = (): number => controller.reports.entries.filter(({ bytes }) => bytes[1] === code).length;
    // What had gone on before need not look ended.
    for (const refuse of [0, 2]) {
      const before = sent();
      hear.mockClear();
      misbehave({ [code]: { refuse } });
      tell(event, begin);
      await pass(3000);
      expect([sent() - before, controller.goingOn]).toEqual([1 + refuse, [name]]);
      if (name === 'recording') expect(device()!.state).toMatchObject({ recordKey: begin.key });
      else expect(hear.mock.calls.some(([{ payload }]) => payload.isCalMode)).toBe(true);
      tell(event, { ...begin, ...end });
      await pass(3000);
      expect(controller.goingOn).toEqual([]);
      if (name === 'recording') expect(Number(device()!.state.macroRecordState)).not.toBe(1);
    }
    const { length } = controller.reports.entries;
    await pass(10_000);
    expect(controller.reports.entries.slice(length).filter(({ bytes }) => bytes[1] === code)).toEqual([]);
    deviceEventEmitter.off('deviceEventForward', hear);
  },
);

it.each(['Z9CE', 'H5ProCE', 'W4_8K'])('tells how far a calibration of a %s is', async (model) => {
  const { id, tell } = await connect(model);
  const hear = vi.fn();
  deviceEventEmitter.on('deviceEventForward', hear);
  tell('reqToCalibrate', { calType: 0, calPart: 'triggers' });
  await pass(500);
  for (const LeftTrigger of [255, 0, 255, 0, 255, 0, 255])
    ask('POST /controllers/ID/input', { LeftTrigger }, '', id);
  await pass(500);
  expect(hear.mock.lastCall![0].payload).toMatchObject({ isCalMode: true, LT: true, RT: false });
  tell('reqToCalibrate', { calType: 1, calPart: 'triggers' });
  await pass(500);
  expect(hear.mock.lastCall![0].payload).toMatchObject({ isCalMode: false });
  deviceEventEmitter.off('deviceEventForward', hear);
});

it('ends a calibration once where the input shows that, though no answer comes', async () => {
  const { controller, tell } = await connect('H5ProCE');
  misbehave({ 254: { lose: 1000 } });
  for (const calType of [0, 1]) {
    tell('reqToCalibrate', { calType, calPart: 'sticks' });
    await pass(3000);
  }
  const told = controller.reports.entries.filter(({ bytes }) => bytes[1] === 254);
  expect(told.map(({ bytes }) => bytes[2])).toEqual([0, 1]);
});

it('ends what goes on in a controller that was pulled out, also after another one came by its way', async () => {
  const other = await connect('V6');
  const { id, controller, deviceId, tell } = await connect('V6');
  tell('reqSetMacroRecordStatus', { key: 'FR1', recordState: 1 });
  await pass(100);
  unplug(id);
  unplug(other.id);
  await pass(2000);
  await connect('W4_8K');
  expect((await connect('V6')).deviceId).toBe(deviceId);
  expect(controller.goingOn).toEqual(['recording']);
  expect((await connect('V6')).id).toBe(id);
  expect(controller.goingOn).toEqual([]);
});

it('ends with the program only after a controller that was busy for long has heard its last command', async () => {
  const { controller, tell } = await connect('V6');
  tell('vibrate', { left: 9, right: 0, duration: 60_000 });
  await pass(100);
  misbehave({ 32: { refuse: 8 } });
  deviceEventEmitter.emit('destroy');
  const atEnd = untilFinished()!.then(() => controller.goingOn);
  await pass(15_000);
  expect(await atEnd).toEqual([]);
});

it.each([{ lose: 0 }, { lose: 10_000 }])(
  'loses no edit while motors run ($lose answers lost)',
  async (fault) => {
    const { tell } = await connect('H5ProCE');
    const running = setInterval(() => tell('vibrate', { left: 200, right: 0, duration: 100 }), 10);
    for (const [leftMotor, stored] of [0, 25, 50, 75, 100].entries()) {
      misbehave({ 3: { refuse: 1 }, 32: fault });
      tell('reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor } } } });
      await pass(503);
      expect(image('1')[LEFT_MOTOR]).toBe(stored);
    }
    clearInterval(running);
  },
);

it('loses no edit after one that has arrived without anybody knowing', async () => {
  const { device, tell } = await connect('H5ProCE');
  const setMotor = (leftMotor: number): void =>
    tell('reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor } } } });
  // The next one gets lost itself, and only then does the controller say what it holds.
  misbehave({ 3: { lose: 1, ignore: 1 }, 16: { lose: 22 } });
  setMotor(1);
  await pass(3000);
  expect([image('1')[LEFT_MOTOR], device()?.profile1?.BasicInfo?.motor.leftMotor]).toEqual([25, 3]);
  setMotor(4);
  await pass(10_000);
  expect([image('1')[LEFT_MOTOR], device()?.profile1?.BasicInfo?.motor.leftMotor]).toEqual([100, 4]);
});

describe.each([false, true])('a V6 (plain: %s)', (isPlain) => {
  it.each([{ refuse: 0 }, { refuse: 1 }, { lose: 2 }])(
    'comes back from the Shift layer to the slot that was chosen on the controller, with %j',
    async (fault) => {
      const { controller, device, tell } = await connect('V6', isPlain);
      const places = () => [device()?.currentProfileIndex, controller.activeSlot];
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
        await pass(1000);
        misbehave({ 11: fault });
        ask('POST /controllers/ID/change', { slot: String(slot) });
        await pass(100);
        tell('reqSwitchProfile', { profileIndex: 'Shift' });
        if (wait > 1000) tell('syncFromMasterProfile', {});
        await pass(wait);
        if (wait > 1000)
          expect([...places(), image('Shift')[LEFT_MOTOR]]).toEqual(['Shift', SHIFT, leftMotor]);
        tell('reqBackToLastProfile', {});
        await pass(3000);
        expect(places()).toEqual([slot, slot]);
      }
      tell('reqSwitchProfile', { profileIndex: 'Shift' });
      tell('reqSwitchProfile', { profileIndex: 3 });
      tell('reqBackToLastProfile', {});
      await pass(3000);
      expect(places()).toEqual([3, 3]);
    },
  );

  it('shows the slot to which its player went just after it had told another one', async () => {
    const { controller, device } = await connect('V6', isPlain, 0);
    while (controller.reports.entries.at(-1)?.bytes[1] !== 11) await pass(1);
    ask('POST /controllers/ID/change', { slot: '3' });
    await pass(5000);
    expect([device()?.currentProfileIndex, controller.activeSlot]).toEqual([3, 3]);
  });

  it('shows the Shift layer no more once its player has left that there and on the page', async () => {
    const { controller, device, tell } = await connect('V6', isPlain);
    tell('reqSwitchProfile', { profileIndex: 'Shift' });
    await pass(1000);
    misbehave({ 11: { lose: 2 } });
    ask('POST /controllers/ID/change', { slot: '2' });
    await pass(10);
    tell('reqBackToLastProfile', {});
    expect(device()?.currentProfileIndex).toBe(1);
    await pass(5000);
    expect([device()?.currentProfileIndex, controller.activeSlot]).toEqual([2, 2]);
  });
});
