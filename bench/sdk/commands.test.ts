import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter, type DeviceEventName } from '#main/events/event-channels.ts';
import { log } from '#main/support/log.ts';
import { untilWorkFinished } from '#main/support/before-quit.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { HIDAsync } from '../controllers/node-hid.ts';
import { controllerById } from '../controllers/ports.ts';
import { askController, connect, storedDevice, recordsOf, pageMocks, useDrivers } from './drivers.fixture.ts';

useDrivers();

const sendEvent = (path: string, name: DeviceEventName, request: unknown): void =>
  deviceEventEmitter.emitAny(name, path, request);
const failOnce = (id: string, name: string, ...faults: ('refuse' | 'lose')[]): unknown =>
  askController(id, 'POST faults', {
    commands: { [name]: Object.fromEntries(faults.map((fault) => [fault, 1])) },
  });
const calls = (id: string, name: string) =>
  (askController(id, 'GET log') as { calls: { name: string; values: unknown[] }[] }).calls.filter((call) =>
    call.name.endsWith(name),
  );

it.each(['Z9Pro', 'Z8M2', 'P6S'])(
  'receives the input of a %s that was busy when it connected',
  async (model) => {
    const { id, path } = plugIn({ model });
    failOnce(id, 'SetGamepadStateReport', 'refuse');
    await expect.poll(() => storedDevice(path)).toBeDefined();
    await expect
      .poll(() => {
        askController(id, 'POST input', { tap: ['CRO'] });
        return pageMocks.input.mock.calls.length;
      })
      .toBeGreaterThan(0);
  },
);

it.each([
  ['Z8M2', 'RecordMacro', 0, 1, false],
  ['Z9XS', 'RecordMacro', 0, 1, false],
  ['Z8MPro', 'SetDPadParam', 1, 2, false],
  ['Z8M2', 'RecordMacro', 0, 1, true],
  ['Z9XS', 'RecordMacro', 0, 1, true],
  ['P6S', 'RecordMacro', 0, 1, true],
  ['Z8MPro', 'SetDPadParam', 1, 2, true],
])(
  'ends the recording of a macro on a busy %s (%s: %i, %i, plain: %s)',
  async (model, call, start, end, isPlain) => {
    const { id, path } = await connect(model, { isPlain });
    const isRecording = () => !!storedDevice(path)?.state.macroRecordState;
    failOnce(id, call, 'refuse', 'lose');
    sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: start });
    await expect.poll(isRecording).toBe(true);
    askController(id, 'POST input', { tap: ['CRO'] });
    failOnce(id, call, 'refuse', 'lose');
    sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: end });
    await expect.poll(isRecording).toBe(false);
    const macro = () => storedDevice(path)?.profile1?.KeyProfiles?.FL1?.macro?.steps;
    await expect.poll(macro).toMatchObject([{ key: 'CRO' }]);
    await sleep(1000);
    const recorded = recordsOf(id);
    askController(id, 'POST input', { tap: ['TRI'] });
    expect(recordsOf(id)).toEqual(recorded);
  },
);

it('stops the motors of a Z8MPro when it wakes up', async () => {
  const { id, path } = await connect('Z8MPro', { mode: 'Wireless' });
  const vibrations = () => (askController(id, 'GET log') as { vibration: object[] }).vibration;
  sendEvent(path, 'vibrate', { left: 9, right: 9, duration: 60_000 });
  await expect.poll(() => vibrations().length).toBeGreaterThan(0);
  askController(id, 'POST sleep');
  sendEvent(path, 'vibrate', { left: 0, right: 0, duration: 0 });
  await sleep(2000);
  const before = vibrations().length;
  askController(id, 'POST input');
  await expect.poll(() => vibrations().length).toBeGreaterThan(before);
  expect(vibrations().at(-1)).toMatchObject({ left: 0, right: 0 });
});

it('also resets a macro that a P6S has just recorded and the program hasn’t read', async () => {
  const { id, path } = await connect('P6S');
  const isRecording = () => !!storedDevice(path)?.state.macroRecordState;
  const firstStep = () => recordsOf(id)['1 Macro 36']!.slice(12, 18);
  sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 0 });
  await expect.poll(isRecording).toBe(true);
  askController(id, 'POST input', { tap: ['CRO'] });
  sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  await expect.poll(isRecording).toBe(false);
  expect(firstStep()).toBe('010101');
  sendEvent(path, 'resetProfile', {});
  await expect.poll(firstStep).toBe('000000');
});

it('records a macro on a Z8MPro during edits of its D-pad, which are stored in the same record', async () => {
  const { id, path } = await connect('Z8MPro');
  askController(id, 'POST faults', { delayMs: 30 });
  const edit = (layout: number): void =>
    sendEvent(path, 'reqSetProfileByProperty', { properties: { Light: { dpad: { layout } } } });
  const storedLayout = () => recordsOf(id).DPadParam;
  const layoutBefore = storedLayout();
  sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  edit(0);
  await expect.poll(() => storedDevice(path)?.state.macroRecordState).toBe(true);
  await sleep(300);
  expect(storedDevice(path)?.state.macroRecordState).toBe(true);
  sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 2 });
  await expect.poll(() => storedDevice(path)?.state.macroRecordState).toBe(false);
  const edited = storedLayout();
  expect(edited).not.toBe(layoutBefore);
  edit(1);
  await expect.poll(storedLayout).toBe(layoutBefore);
});

it.each([
  ['P6S', false],
  ['Z9XS', false],
  ['P6S', true],
  ['Z9XS', true],
])('starts and ends the calibration of a busy %s (plain: %s)', async (model, isPlain) => {
  const { id, path } = await connect(model, { isPlain });
  const isCalibrating = () => controllerById(id)?.calibration.isRunning;
  for (const [calType, isOn] of [
    [0, true],
    [1, false],
  ]) {
    failOnce(id, 'SetCustomCalibration', 'refuse', 'lose');
    sendEvent(path, 'reqToCalibrate', { deviceId: path, calType, calPart: 'sticks' });
    await expect.poll(isCalibrating).toBe(isOn);
    await expect
      .poll(() => pageMocks.deviceEvents.mock.lastCall?.[0].payload)
      .toMatchObject({ isCalMode: isOn });
  }
  await sleep(1000);
  // Only a running calibration can be ended with its result.
  const keptResults = calls(id, 'SetCustomCalibration').filter(({ values }) => values[0] === 1);
  expect(keptResults).toHaveLength(2);
});

it('sends no further command when the motion sensor has been calibrated', async () => {
  const { id, path } = await connect('P6S');
  sendEvent(path, 'reqToCalibrate', { deviceId: path, calType: 0, calPart: 'motion' });
  const latest = () => pageMocks.deviceEvents.mock.lastCall?.[0].payload;
  await expect.poll(latest, { timeout: 8000 }).toMatchObject({ isCalMode: false, Sensor: true });
  deviceEventEmitter.emit('pageLoaded');
  await sleep(300);
  expect(calls(id, 'SetCustomCalibration')).toHaveLength(1);
});

it('keeps a P6S awake before reading it, and ends everything that is running on it with the program', async () => {
  const { id, path } = await connect('P6S');
  const names = (askController(id, 'GET log') as { calls: { name: string; values: unknown[] }[] }).calls.map(
    ({ name, values }) => (values[0] === 96 ? 'heartbeat' : name),
  );
  expect(names.indexOf('heartbeat')).toBeGreaterThan(-1);
  expect(names.indexOf('heartbeat')).toBeLessThan(names.indexOf('TovaniUniDevice_GetDeviceInfo'));

  sendEvent(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
  sendEvent(path, 'reqToCalibrate', { deviceId: path, calType: 0 });
  sendEvent(path, 'reqSetMacroRecordStatus', { key: 'FR1', recordState: 0 });
  sendEvent(path, 'vibrate', { left: 9, right: 9, duration: 60_000 });
  await expect.poll(() => storedDevice(path)?.state.recordKey).toBe('FR1');
  const goingOn = () => controllerById(id)?.goingOn;
  await expect.poll(goingOn).toEqual(['vibration', 'recording', 'calibration', 'Shift']);
  const busy = { refuse: 1 };
  const commands = Object.fromEntries(
    ['P6S_Execute', 'SetCustomCalibration', 'RecordMacro', 'SetGamepadStateReport'].map((name) => [
      name,
      busy,
    ]),
  );
  askController(id, 'POST faults', { commands });
  vi.spyOn(HIDAsync.prototype, 'write').mockRejectedValueOnce(new Error('Cannot write to hid device'));
  deviceEventEmitter.emit('destroy');
  await untilWorkFinished();
  await sleep(50);
  expect(goingOn()).toEqual([]);
  expect(controllerById(id)?.nativeMemory?.sendsInput).toBe(false);
});

it('reads the battery of a Z9Pro only while the window has the focus', async () => {
  const { id } = await connect('Z9Pro');
  const countCalls = () => calls(id, 'GetDeviceInfo').length;
  const before = countCalls();
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
  await sleep(50);
  expect(countCalls()).toBe(before);
  deviceEventEmitter.emit('profileHeartbeat');
  await expect.poll(countCalls).toBe(before + 1);
  vi.restoreAllMocks();
});

it('makes no more calls for a P6S that was unplugged during a calibration', async () => {
  const { id, path } = await connect('P6S');
  sendEvent(path, 'reqToCalibrate', { calType: 0 });
  await expect.poll(() => controllerById(id)?.calibration.isRunning).toBe(true);
  unplug(id);
  await expect.poll(() => storedDevice(path)).toBeUndefined();
  // Each call for a disconnected controller is logged.
  const logged = vi.spyOn(log, 'debug');
  // At first, the program checks whether the controller is back already.
  const callsAfterPause = async () => {
    logged.mockClear();
    await sleep(100);
    return logged.mock.calls;
  };
  await expect.poll(callsAfterPause).toEqual([]);
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
  deviceEventEmitter.emit('profileHeartbeat');
  await sleep(500);
  expect(logged.mock.calls).toEqual([]);
  vi.restoreAllMocks();
});

it.each([false, true])(
  'leaves the Shift layer of a busy P6S when the page is reloaded (plain: %s)',
  async (isPlain) => {
    const { id, path } = await connect('P6S', { isPlain });
    sendEvent(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await expect.poll(() => controllerById(id)?.openSlot).toBe(5);
    await expect.poll(() => storedDevice(path)?.currentProfileIndex).toBe('Shift');
    askController(id, 'POST faults', { commands: { P6S_Execute: { refuse: 15 } } });
    deviceEventEmitter.emit('pageLoaded');
    await expect.poll(() => controllerById(id)?.openSlot).toBe(1);
    expect(storedDevice(path)?.currentProfileIndex).toBe(1);

    sendEvent(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await expect.poll(() => controllerById(id)?.openSlot).toBe(5);
    unplug(id);
    await expect.poll(() => storedDevice(path)).toBeUndefined();
    await connect('P6S');
    expect(controllerById(id)?.openSlot).toBe(1);
  },
);

it('opens the Shift layer of a busy P6S whose player has just switched to another slot on it', async () => {
  const { id, path } = await connect('P6S');
  for (const [slot, pause] of [
    [3, 0],
    [2, 20],
    [4, 300],
  ] as const) {
    askController(id, 'POST change', { slot: String(slot) });
    failOnce(id, 'P6S_Execute', 'refuse', 'lose');
    await sleep(pause);
    sendEvent(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await sleep(1000);
    expect([controllerById(id)?.openSlot, storedDevice(path)?.currentProfileIndex]).toEqual([5, 'Shift']);
    sendEvent(path, 'reqBackToLastProfile', undefined);
    await expect.poll(() => controllerById(id)?.openSlot).toBe(slot);
  }
});

it.each([
  ['left the layer before a slow reply', { delayMs: 100 }],
  ['switched to another slot before the layer was open', { commands: { P6S_Execute: { refuse: 1 } } }],
])(
  'doesn’t leave the Shift layer while the player holds the Shift key of a P6S, after they had %s',
  async (_, faults) => {
    const { id, path } = await connect('P6S');
    askController(id, 'POST faults', faults);
    sendEvent(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await sleep(20);
    askController(id, 'POST change', { slot: '3' });
    await sleep(300);
    askController(id, 'POST change', { slot: 'Shift' });
    await sleep(300);
    expect([controllerById(id)?.openSlot, storedDevice(path)?.currentProfileIndex]).toEqual([5, 3]);
  },
);

it('repeats an edit for a Z8M2 that refuses it for a second', async () => {
  const { id, path } = await connect('Z8M2');
  askController(id, 'POST faults', { commands: { SetVibrateLevel: { refuse: 1000 } } });
  sendEvent(path, 'reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor: 1 } } } });
  await sleep(1000);
  askController(id, 'POST faults');
  await expect.poll(() => recordsOf(id).VibrateLevel).toMatch(/^19/);
  expect(pageMocks.prompts).not.toHaveBeenCalled();
});

it('makes a Z9Pro save all accepted edits, also if others failed or it was unplugged since', async () => {
  const { id, path } = await connect('Z9Pro');
  const edit = (leftMotor: number): void =>
    sendEvent(path, 'reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor } } } });
  const countSaves = () => calls(id, 'SaveConfigPage').length;
  failOnce(id, 'SaveConfigPage', 'refuse');
  edit(1);
  await expect.poll(countSaves).toBe(2);
  askController(id, 'POST faults', { commands: { SetVibrateLevel: { refuse: 100 } } });
  edit(2);
  await expect.poll(countSaves, { timeout: 5000 }).toBe(3);
  askController(id, 'POST faults');
  edit(3);
  await expect.poll(() => recordsOf(id).VibrateLevel).toMatch(/^4b/);
  unplug(id);
  await expect.poll(() => storedDevice(path)).toBeUndefined();
  await connect('Z9Pro');
  await expect.poll(countSaves).toBe(4);
});
