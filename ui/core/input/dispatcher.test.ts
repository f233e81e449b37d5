import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import type { AnyGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { Bus, EventBus } from '../messages/buses.ts';
import { store } from '../store/store.ts';
import {
  dispatchGamepadState,
  heldKeys,
  releaseSilentController,
  watchRemovedControllers,
} from './dispatcher.ts';

vi.mock('../store/store.ts', async () => ({ store: { getters: (await import('vue')).reactive({}) } }));
const getters = store.getters as { -readonly [Name in keyof typeof store.getters]?: unknown };

const device = { deviceId: 'V6', uniqueId: 'b1', Mapping: { CRO: 'A', CIR: 'B', SQU: 'X' } };
const sticksAndTriggers: GamepadState = {
  ls: { x: 0, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
};
const neutral: GamepadState = { ...sticksAndTriggers, Directional: '8' };
const keys = ['CRO', 'CIR', 'SQU', 'DPad_Up', 'DPad_Up_Right', 'DPad_Down', 'LS_Left', 'RS_Up'];
const state = (...pressed: string[]): GamepadState => ({
  ...neutral,
  ...Object.fromEntries(keys.map((key) => [key, pressed.includes(key)])),
});

/** The events of the last dispatch: "A" for a press, "-A" for a release, "-A?" if the real release got lost. */
let events: string[];
let stopListening: (() => void)[];
beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(getters, { getDevices: [device], isFocused: true, ButtonTestRawKeyMode: false });
  events = [];
  stopListening = [
    Bus.on('onGamepadKeyPressDown', ({ key }) => void events.push(key)),
    Bus.on(
      'onGamepadKeyPressUp',
      ({ key, isCancelled }) => void events.push(`-${key}${isCancelled ? '?' : ''}`),
    ),
    Bus.on('onGamepadNavigation', ({ direction }) => void events.push(direction)),
    Bus.on('onTriggerChange', ({ LeftTrigger }) => void events.push(`LT ${LeftTrigger}`)),
    EventBus.on('onGamepadRSMoving', ({ x, y }) => events.push(`RS ${x} ${y}`)),
  ];
});
afterEach(() => stopListening.forEach((stop) => stop()));

/** Dispatches a change of a controller's state, and returns the events that it causes. */
function dispatch(
  oldState: AnyGamepadState,
  newState: AnyGamepadState,
  isButtonTest = false,
  path = 'V6',
): string {
  dispatchGamepadState({ path, oldState, newState: structuredClone(oldState), time: 0 }, () => isButtonTest);
  events = [];
  dispatchGamepadState({ path, oldState, newState, time: 0 }, () => isButtonTest);
  return events.join(', ');
}

it.each<[string, AnyGamepadState, AnyGamepadState, string]>([
  ['nothing', state('CRO'), state('CRO'), ''],
  ['a select key', state(), state('CRO'), 'Select, A'],
  ['a released cancel key', state('CIR'), state(), '-Cancel, -B'],
  ['a diagonal', state(), state('DPad_Up', 'DPad_Up_Right'), 'up, DPad_Up, DPad_Up_Right'],
  ['the left stick', state(), state('LS_Left'), 'left, LS_Left'],
  ['the right stick', state(), { ...state('RS_Up'), rs: { x: 0, y: -1 } }, 'RS 0 -1, RS_Up'],
  ['the hat', state(), { ...state(), Directional: '0' }, 'Directional_0'],
  ['a trigger', state(), { ...state(), LeftTrigger: 1 }, 'LT 1'],
])('emits %s', (_, oldState, newState, expected) => {
  expect(dispatch(oldState, newState)).toBe(expected);
});

it('emits a key under its own name if the catalogue has no label for it', () => {
  getters.getDevices = [];
  expect(dispatch(state(), state('CRO'))).toBe('Select, CRO');
});

it('emits only sticks and triggers while the window is in the background', () => {
  getters.isFocused = false;
  const moved = { ...state('CRO', 'DPad_Up'), rs: { x: 1, y: 0 }, LeftTrigger: 255 };
  expect(dispatch(state(), moved)).toBe('RS 1 0, LT 255');
});

it('ignores presses while the controller records a macro, but releases what was pressed before', () => {
  dispatch(state(), state('DPad_Down'));
  getters.getDevices = [{ ...device, state: { macroRecordState: true } }];
  expect(dispatch(state('DPad_Down'), { ...state('CRO'), Directional: '0' })).toBe('-DPad_Down');
  vi.advanceTimersByTime(1000);
  expect(events).toEqual(['-DPad_Down']);
});

describe('with a second controller', () => {
  const second = { ...device, deviceId: 'Z9Pro', uniqueId: 'b2' };
  const dispatchSecond = (from: GamepadState, to: GamepadState): string => dispatch(from, to, false, 'Z9Pro');
  beforeEach(() => void Object.assign(getters, { getDevices: [device, second], getCurrentDevice: device }));

  it('ignores its keys while the current controller records a macro, unless that has fallen silent', () => {
    getters.getCurrentDevice = { ...device, state: { macroRecordState: 1 } };
    expect(dispatchSecond(state(), { ...state('CIR', 'DPad_Up'), Directional: '0' })).toBe('');
    releaseSilentController('V6', () => false);
    expect(dispatchSecond(state(), state('SQU'))).toBe('X');
    dispatch(state(), state('CRO'));
    expect(dispatchSecond(state(), state('SQU'))).toBe('');
    getters.getCurrentDevice = second;
    expect(dispatchSecond(state(), state('CIR'))).toBe('Cancel, B');
  });

  it('uses the stick and the triggers that are moved farthest', () => {
    const pulled = { ...state(), rs: { x: 0, y: 1 }, LeftTrigger: 200 };
    expect(dispatch(state(), pulled)).toBe('RS 0 1, LT 200');
    const jittering = { ...state(), rs: { x: 0.01, y: 0 }, LeftTrigger: 1 };
    expect(dispatchSecond(state(), jittering)).toBe('');
    expect(dispatchSecond(jittering, { ...jittering, LeftTrigger: 255 })).toBe('LT 255');
  });

  it('releases the keys that it held when it is removed, without a click', async () => {
    const scope = effectScope();
    scope.run(() => watchRemovedControllers(() => false));
    dispatch(state(), state('SQU'));
    dispatchSecond(state(), { ...state('CRO', 'DPad_Down'), LeftTrigger: 255 });
    events = [];
    getters.getDevices = [device];
    await nextTick();
    vi.advanceTimersByTime(1000);
    expect(events).toEqual(['LT 0', '-Select?', '-A?', '-DPad_Down?']);
    // When the controller is connected again, none of its keys is held.
    Object.assign(getters, { getDevices: [device, second], getCurrentDevice: second });
    expect([...heldKeys()]).toEqual([]);
    scope.stop();
  });
});

it('lets the printed keys of a remapped controller drive the program', () => {
  const released = { Mapped: state(), Original: state() };
  const pressed = { Mapped: state('SQU'), Original: state('CRO') };
  expect(dispatch(released, pressed)).toBe('Select, A, X');
  expect(dispatch(released, pressed, true)).toBe('X');
  expect(dispatch(state(), pressed)).toBe('X');
  getters.ButtonTestRawKeyMode = true;
  expect(dispatch(released, pressed, true)).toBe('Select, A');

  getters.getDevices = [{ ...device, GamepadInputDispatch: { mode: 'disabled' } }];
  expect(dispatch(released, pressed)).toBe('');
  expect(dispatch(state(), state('CRO'))).toBe('Select, A');
});

it('repeats a held direction faster and faster until any direction is released', () => {
  const times: number[] = [];
  const start = Date.now();
  stopListening.push(Bus.on('onGamepadNavigation', () => void times.push(Date.now() - start)));
  dispatch(state(), state('DPad_Down'));
  vi.advanceTimersByTime(1000);
  expect(times).toEqual([0, 500, 635, 756, 865, 963]);
  vi.advanceTimersByTime(1500);
  expect(times.at(-1)! - times.at(-2)!).toBe(5);

  dispatch(state('DPad_Down'), state('DPad_Down', 'LS_Left'));
  dispatch(state('DPad_Down', 'LS_Left'), state('LS_Left'));
  vi.advanceTimersByTime(1000);
  expect(events).toEqual(['-DPad_Down']);
});

it.each([
  ['plain', (state: GamepadState): AnyGamepadState => state],
  ['dual', (state: GamepadState): AnyGamepadState => ({ Mapped: state, Original: sticksAndTriggers })],
])('knows the held keys from the changes of a %s state', (path, stateOf) => {
  getters.getCurrentDevice = { deviceId: path };
  for (const [oldState, newState] of [
    [state('CRO'), state('CRO')],
    [sticksAndTriggers, { ...sticksAndTriggers, ls: { x: 1, y: 0 } }],
    [
      { ...sticksAndTriggers, SQU: false },
      { ...sticksAndTriggers, SQU: true },
    ],
  ])
    dispatchGamepadState(
      { path, oldState: stateOf(oldState!), newState: stateOf(newState!), time: 0 },
      () => false,
    );
  expect([...heldKeys()]).toEqual(['Select', 'CRO', 'SQU']);
});

it('releases the keys of a controller that stops reporting, without a click', () => {
  dispatch(state(), { ...state('CRO', 'DPad_Down'), LeftTrigger: 9 });
  events = [];
  releaseSilentController('V6', () => false);
  vi.advanceTimersByTime(1000);
  expect(events).toEqual(['-Select?', '-A?', '-DPad_Down?']);
  expect(dispatch({ ...state(), LeftTrigger: 9 }, state())).toBe('LT 0');
});
