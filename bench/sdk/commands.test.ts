import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter, type DeviceEventName } from '#main/events/event-channels.ts';
import { log } from '#main/support/log.ts';
import { untilFinished } from '#main/support/before-quit.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { HIDAsync } from '../controllers/node-hid.ts';
import { controllerOf } from '../controllers/ports.ts';
import { ask, connect, device, heard, memory, useDrivers } from './drivers.fixture.ts';

useDrivers();

const tell = (path: string, name: DeviceEventName, request: unknown): void =>
  deviceEventEmitter.emitAny(name, path, request);
const spoil = (id: string, name: string, ...faults: ('refuse' | 'lose')[]): unknown =>
  ask(id, 'POST faults', { commands: { [name]: Object.fromEntries(faults.map((fault) => [fault, 1])) } });
const calls = (id: string, name: string) =>
  (ask(id, 'GET log') as { calls: { name: string; values: unknown[] }[] }).calls.filter((call) =>
    call.name.endsWith(name),
  );

it.each(['Z9Pro', 'Z8M2', 'P6S'])('hears a %s that was busy when it came', async (model) => {
  const { id, path } = plugIn({ model });
  spoil(id, 'SetGamepadStateReport', 'refuse');
  await expect.poll(() => device(path)).toBeDefined();
  await expect
    .poll(() => {
      ask(id, 'POST input', { tap: ['CRO'] });
      return heard.input.mock.calls.length;
    })
    .toBeGreaterThan(0);
});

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
    const { id, path } = await connect(model, 'Wired', isPlain);
    const isRecording = () => !!device(path)?.state.macroRecordState;
    spoil(id, call, 'refuse', 'lose');
    tell(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: start });
    await expect.poll(isRecording).toBe(true);
    ask(id, 'POST input', { tap: ['CRO'] });
    spoil(id, call, 'refuse', 'lose');
    tell(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: end });
    await expect.poll(isRecording).toBe(false);
    const macro = () => device(path)?.profile1?.KeyProfiles?.FL1?.macro?.steps;
    await expect.poll(macro).toMatchObject([{ key: 'CRO' }]);
    await sleep(1000);
    const held = memory(id);
    ask(id, 'POST input', { tap: ['TRI'] });
    expect(memory(id)).toEqual(held);
  },
);

it('stops the motors once a Z8MPro is in reach again', async () => {
  const { id, path } = await connect('Z8MPro', 'Wireless');
  const told = () => (ask(id, 'GET log') as { vibration: object[] }).vibration;
  tell(path, 'vibrate', { left: 9, right: 9, duration: 60_000 });
  await expect.poll(() => told().length).toBeGreaterThan(0);
  ask(id, 'POST sleep');
  tell(path, 'vibrate', { left: 0, right: 0, duration: 0 });
  await sleep(2000);
  const before = told().length;
  ask(id, 'POST input');
  await expect.poll(() => told().length).toBeGreaterThan(before);
  expect(told().at(-1)).toMatchObject({ left: 0, right: 0 });
});

it('resets also the macro that a P6S has just recorded, and nobody has read', async () => {
  const { id, path } = await connect('P6S');
  const isRecording = () => !!device(path)?.state.macroRecordState;
  const firstStep = () => memory(id)['1 Macro 36']!.slice(12, 18);
  tell(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 0 });
  await expect.poll(isRecording).toBe(true);
  ask(id, 'POST input', { tap: ['CRO'] });
  tell(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  await expect.poll(isRecording).toBe(false);
  expect(firstStep()).toBe('010101');
  tell(path, 'resetProfile', {});
  await expect.poll(firstStep).toBe('000000');
});

it('records on a Z8MPro beside edits of its D-pad, which are in the same record', async () => {
  const { id, path } = await connect('Z8MPro');
  ask(id, 'POST faults', { delayMs: 30 });
  const edit = (layout: number): void =>
    tell(path, 'reqSetProfileByProperty', { properties: { Light: { dpad: { layout } } } });
  const layout = () => memory(id).DPadParam;
  const fresh = layout();
  tell(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 });
  edit(0);
  await expect.poll(() => device(path)?.state.macroRecordState).toBe(true);
  await sleep(300);
  expect(device(path)?.state.macroRecordState).toBe(true);
  tell(path, 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 2 });
  await expect.poll(() => device(path)?.state.macroRecordState).toBe(false);
  const edited = layout();
  expect(edited).not.toBe(fresh);
  edit(1);
  await expect.poll(layout).toBe(fresh);
});

it.each([
  ['P6S', false],
  ['Z9XS', false],
  ['P6S', true],
  ['Z9XS', true],
])('begins and ends the calibration of a busy %s (plain: %s)', async (model, isPlain) => {
  const { id, path } = await connect(model, 'Wired', isPlain);
  const isCalibrating = () => controllerOf(id)?.calibration.isOn;
  for (const [calType, isOn] of [
    [0, true],
    [1, false],
  ]) {
    spoil(id, 'SetCustomCalibration', 'refuse', 'lose');
    tell(path, 'reqToCalibrate', { deviceId: path, calType, calPart: 'sticks' });
    await expect.poll(isCalibrating).toBe(isOn);
    await expect.poll(() => heard.news.mock.lastCall?.[0].payload).toMatchObject({ isCalMode: isOn });
  }
  await sleep(1000);
  // What is over can't be kept again.
  const kept = calls(id, 'SetCustomCalibration').filter(({ values }) => values[0] === 1);
  expect(kept).toHaveLength(2);
});

it('leaves a motion sensor alone that was measured', async () => {
  const { id, path } = await connect('P6S');
  tell(path, 'reqToCalibrate', { deviceId: path, calType: 0, calPart: 'motion' });
  const latest = () => heard.news.mock.lastCall?.[0].payload;
  await expect.poll(latest, { timeout: 8000 }).toMatchObject({ isCalMode: false, Sensor: true });
  deviceEventEmitter.emit('pageLoaded');
  await sleep(300);
  expect(calls(id, 'SetCustomCalibration')).toHaveLength(1);
});

it('keeps a P6S awake before it asks for anything, and ends all that goes on there with the program', async () => {
  const { id, path } = await connect('P6S');
  const names = (ask(id, 'GET log') as { calls: { name: string; values: unknown[] }[] }).calls.map(
    ({ name, values }) => (values[0] === 96 ? 'heartbeat' : name),
  );
  expect(names.indexOf('heartbeat')).toBeGreaterThan(-1);
  expect(names.indexOf('heartbeat')).toBeLessThan(names.indexOf('TovaniUniDevice_GetDeviceInfo'));

  tell(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
  tell(path, 'reqToCalibrate', { deviceId: path, calType: 0 });
  tell(path, 'reqSetMacroRecordStatus', { key: 'FR1', recordState: 0 });
  tell(path, 'vibrate', { left: 9, right: 9, duration: 60_000 });
  await expect.poll(() => device(path)?.state.recordKey).toBe('FR1');
  const goingOn = () => controllerOf(id)?.goingOn;
  await expect.poll(goingOn).toEqual(['vibration', 'recording', 'calibration', 'Shift']);
  const busy = { refuse: 1 };
  const commands = Object.fromEntries(
    ['P6S_Execute', 'SetCustomCalibration', 'RecordMacro', 'SetGamepadStateReport'].map((name) => [
      name,
      busy,
    ]),
  );
  ask(id, 'POST faults', { commands });
  vi.spyOn(HIDAsync.prototype, 'write').mockRejectedValueOnce(new Error('Cannot write to hid device'));
  deviceEventEmitter.emit('destroy');
  await untilFinished();
  await sleep(50);
  expect(goingOn()).toEqual([]);
  expect(controllerOf(id)?.native?.isSilent).toBe(true);
});

it('asks a Z9Pro for its battery only while the window has the focus', async () => {
  const { id } = await connect('Z9Pro');
  const asked = () => calls(id, 'GetDeviceInfo').length;
  const before = asked();
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
  await sleep(50);
  expect(asked()).toBe(before);
  deviceEventEmitter.emit('profileHeartbeat');
  await expect.poll(asked).toBe(before + 1);
  vi.restoreAllMocks();
});

it('asks nothing more of a P6S that was pulled out while it calibrated', async () => {
  const { id, path } = await connect('P6S');
  tell(path, 'reqToCalibrate', { calType: 0 });
  await expect.poll(() => controllerOf(id)?.calibration.isOn).toBe(true);
  unplug(id);
  await expect.poll(() => device(path)).toBeUndefined();
  // Each call for one that isn't there is noted.
  const noted = vi.spyOn(log, 'debug');
  // At first, it is asked whether it is back already.
  const callsAfterPause = async () => {
    noted.mockClear();
    await sleep(100);
    return noted.mock.calls;
  };
  await expect.poll(callsAfterPause).toEqual([]);
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 31_000);
  deviceEventEmitter.emit('profileHeartbeat');
  await sleep(500);
  expect(noted.mock.calls).toEqual([]);
  vi.restoreAllMocks();
});

it.each([false, true])(
  'leaves the Shift layer of a busy P6S when its page has gone (plain: %s)',
  async (isPlain) => {
    const { id, path } = await connect('P6S', 'Wired', isPlain);
    tell(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await expect.poll(() => controllerOf(id)?.activeSlot).toBe(5);
    await expect.poll(() => device(path)?.currentProfileIndex).toBe('Shift');
    ask(id, 'POST faults', { commands: { P6S_Execute: { refuse: 15 } } });
    deviceEventEmitter.emit('pageLoaded');
    await expect.poll(() => controllerOf(id)?.activeSlot).toBe(1);
    expect(device(path)?.currentProfileIndex).toBe(1);

    tell(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await expect.poll(() => controllerOf(id)?.activeSlot).toBe(5);
    unplug(id);
    await expect.poll(() => device(path)).toBeUndefined();
    await connect('P6S');
    expect(controllerOf(id)?.activeSlot).toBe(1);
  },
);

it('opens the Shift layer of a busy P6S whose player has just gone to another slot there', async () => {
  const { id, path } = await connect('P6S');
  for (const [slot, pause] of [
    [3, 0],
    [2, 20],
    [4, 300],
  ] as const) {
    ask(id, 'POST change', { slot: String(slot) });
    spoil(id, 'P6S_Execute', 'refuse', 'lose');
    await sleep(pause);
    tell(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
    await sleep(1000);
    expect([controllerOf(id)?.activeSlot, device(path)?.currentProfileIndex]).toEqual([5, 'Shift']);
    tell(path, 'reqBackToLastProfile', undefined);
    await expect.poll(() => controllerOf(id)?.activeSlot).toBe(slot);
  }
});

it.each([
  ['left that layer before a slow answer', { delayMs: 100 }],
  ['gone on before it was open', { commands: { P6S_Execute: { refuse: 1 } } }],
])('lets the Shift key of a P6S be held whose player had %s', async (_, faults) => {
  const { id, path } = await connect('P6S');
  ask(id, 'POST faults', faults);
  tell(path, 'reqSwitchProfile', { profileIndex: 'Shift' });
  await sleep(20);
  ask(id, 'POST change', { slot: '3' });
  await sleep(300);
  ask(id, 'POST change', { slot: 'Shift' });
  await sleep(300);
  expect([controllerOf(id)?.activeSlot, device(path)?.currentProfileIndex]).toEqual([5, 3]);
});

it('brings an edit to a Z8M2 that takes nothing for a second', async () => {
  const { id, path } = await connect('Z8M2');
  ask(id, 'POST faults', { commands: { SetVibrateLevel: { refuse: 1000 } } });
  tell(path, 'reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor: 1 } } } });
  await sleep(1000);
  ask(id, 'POST faults');
  await expect.poll(() => memory(id).VibrateLevel).toMatch(/^19/);
  expect(heard.prompt).not.toHaveBeenCalled();
});

it('lets a Z9Pro keep what has arrived, even of an edit that failed, and of one before it was pulled out', async () => {
  const { id, path } = await connect('Z9Pro');
  const edit = (leftMotor: number): void =>
    tell(path, 'reqSetProfileByProperty', { properties: { BasicInfo: { motor: { leftMotor } } } });
  const kept = () => calls(id, 'SaveConfigPage').length;
  spoil(id, 'SaveConfigPage', 'refuse');
  edit(1);
  await expect.poll(kept).toBe(2);
  ask(id, 'POST faults', { commands: { SetVibrateLevel: { refuse: 100 } } });
  edit(2);
  await expect.poll(kept, { timeout: 5000 }).toBe(3);
  ask(id, 'POST faults');
  edit(3);
  await expect.poll(() => memory(id).VibrateLevel).toMatch(/^4b/);
  unplug(id);
  await expect.poll(() => device(path)).toBeUndefined();
  await connect('Z9Pro');
  await expect.poll(kept).toBe(4);
});
