import { afterEach, beforeAll, expect, it, vi } from 'vitest';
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

async function connect(model: string) {
  const { id, path: deviceId } = plugIn({ model, reportRate: 100 });
  await pass(5000);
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

it.each(
  undertakings.flatMap((undertaking) =>
    [{ refuse: 3 }, { ignore: 1 }, { lose: 1000 }].map((fault) => ({ ...undertaking, fault })),
  ),
)('a $model begins and ends $event with $fault', async ({ model, event, code, begin, end, name, fault }) => {
  const { controller, tell } = await connect(model);
  for (const request of [begin, end]) {
    misbehave({ [code]: fault });
    tell(event, request);
    await pass(2000);
    expect(controller.goingOn).toEqual(request === begin ? [name] : []);
  }
  const { length } = controller.reports.entries.filter(({ bytes }) => bytes[1] === code);
  await pass(10_000);
  expect(controller.reports.entries.filter(({ bytes }) => bytes[1] === code)).toHaveLength(length);
});

it.each(undertakings)('a $model ends $event when the program ends, and when it is back', async (one) => {
  const { model, event, code, begin, name } = one;
  const { id, controller, tell } = await connect(model);
  tell(event, begin);
  await pass(100);
  unplug(id);
  await pass(2000);
  expect(controller.goingOn).toEqual([name]);
  misbehave({ [code]: { refuse: 1 } }, id);
  const { tell: tellAgain } = await connect(model);
  expect(controller.goingOn).toEqual([]);

  tellAgain(event, begin);
  await pass(100);
  misbehave({ [code]: { refuse: 2 } });
  deviceEventEmitter.emit('destroy');
  await pass(1000);
  expect(controller.goingOn).toEqual([]);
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
    const LEFT_MOTOR = 32;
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

it('stays in the Shift layer that was opened after a slot was chosen on the controller', async () => {
  const { controller, device, tell } = await connect('V6');
  misbehave({ 11: { refuse: 1 } });
  ask('POST /controllers/ID/change', { slot: '2' });
  await pass(500);
  tell('reqSwitchProfile', { profileIndex: 'Shift' });
  await pass(3000);
  expect([device()?.currentProfileIndex, controller.activeSlot]).toEqual(['Shift', SHIFT]);

  tell('reqSwitchProfile', { profileIndex: 3 });
  tell('reqBackToLastProfile', {});
  await pass(3000);
  expect([device()?.currentProfileIndex, controller.activeSlot]).toEqual([3, 3]);
});
