import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import type { AnyGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { Bus, EventBus } from '../messages/buses.ts';
import { store } from '../store/store.ts';
import { dispatchGamepadState, dispatchSilence, followLeaving, heldKeys } from './dispatcher.ts';

vi.mock('../store/store.ts', async () => ({ store: { getters: (await import('vue')).reactive({}) } }));
const getters = store.getters as { -readonly [Name in keyof typeof store.getters]?: unknown };

const device = { deviceId: 'V6', uniqueId: 'b1', Mapping: { CRO: 'A', CIR: 'B', SQU: 'X' } };
const sticks: GamepadState = { ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 }, LeftTrigger: 0, RightTrigger: 0 };
const rest: GamepadState = { ...sticks, Directional: '8' };
const keys = ['CRO', 'CIR', 'SQU', 'DPad_Up', 'DPad_Up_Right', 'DPad_Down', 'LS_Left', 'RS_Up'];
const state = (...pressed: string[]): GamepadState => ({
  ...rest,
  ...Object.fromEntries(keys.map((key) => [key, pressed.includes(key)])),
});

let heard: string[];
let stops: (() => void)[];
beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(getters, { getDevices: [device], isFocused: true, ButtonTestRawKeyMode: false });
  heard = [];
  stops = [
    Bus.on('onGamepadKeyPressDown', ({ key }) => void heard.push(key)),
    Bus.on('onGamepadKeyPressUp', ({ key, isLost }) => void heard.push(`-${key}${isLost ? '?' : ''}`)),
    Bus.on('onGamepadNavigation', ({ direction }) => void heard.push(direction)),
    Bus.on('onTriggerChange', ({ LeftTrigger }) => void heard.push(`LT ${LeftTrigger}`)),
    EventBus.on('onGamepadRSMoving', ({ x, y }) => heard.push(`RS ${x} ${y}`)),
  ];
});
afterEach(() => stops.forEach((stop) => stop()));

function tell(
  oldState: AnyGamepadState,
  newState: AnyGamepadState,
  isButtonTest = false,
  path = 'V6',
): string {
  dispatchGamepadState({ path, oldState, newState: structuredClone(oldState) }, () => isButtonTest);
  heard = [];
  dispatchGamepadState({ path, oldState, newState }, () => isButtonTest);
  return heard.join(', ');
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
])('tells of %s', (_, oldState, newState, events) => {
  expect(tell(oldState, newState)).toBe(events);
});

it('names a key by itself without a word from the catalogue', () => {
  getters.getDevices = [];
  expect(tell(state(), state('CRO'))).toBe('Select, CRO');
});

it('tells of sticks and triggers only, while the window is in the background', () => {
  getters.isFocused = false;
  const moved = { ...state('CRO', 'DPad_Up'), rs: { x: 1, y: 0 }, LeftTrigger: 255 };
  expect(tell(state(), moved)).toBe('RS 1 0, LT 255');
});

it('leaves what is pressed to a macro that the controller records, and ends what was pressed before', () => {
  tell(state(), state('DPad_Down'));
  getters.getDevices = [{ ...device, state: { macroRecordState: true } }];
  expect(tell(state('DPad_Down'), { ...state('CRO'), Directional: '0' })).toBe('-DPad_Down');
  vi.advanceTimersByTime(1000);
  expect(heard).toEqual(['-DPad_Down']);
});

describe('with a second controller', () => {
  const second = { ...device, deviceId: 'Z9Pro', uniqueId: 'b2' };
  const tellSecond = (from: GamepadState, to: GamepadState): string => tell(from, to, false, 'Z9Pro');
  beforeEach(() => void Object.assign(getters, { getDevices: [device, second], getCurrentDevice: device }));

  it('hears none of its keys while the open one records a macro', () => {
    getters.getCurrentDevice = { ...device, state: { macroRecordState: 1 } };
    expect(tellSecond(state(), { ...state('CIR', 'DPad_Up'), Directional: '0' })).toBe('');
    getters.getCurrentDevice = second;
    expect(tellSecond(state(), state('CIR'))).toBe('Cancel, B');
  });

  it('goes by the one that is moved farther', () => {
    const pulled = { ...state(), rs: { x: 0, y: 1 }, LeftTrigger: 200 };
    expect(tell(state(), pulled)).toBe('RS 0 1, LT 200');
    const trembling = { ...state(), rs: { x: 0.01, y: 0 }, LeftTrigger: 1 };
    expect(tellSecond(state(), trembling)).toBe('');
    expect(tellSecond(trembling, { ...trembling, LeftTrigger: 255 })).toBe('LT 255');
  });

  it('releases what it held when it goes, which clicks nothing', async () => {
    const scope = effectScope();
    scope.run(() => followLeaving(() => false));
    tell(state(), state('SQU'));
    tellSecond(state(), { ...state('CRO', 'DPad_Down'), LeftTrigger: 255 });
    heard = [];
    getters.getDevices = [device];
    await nextTick();
    vi.advanceTimersByTime(1000);
    expect(heard).toEqual(['LT 0', '-Select?', '-A?', '-DPad_Down?']);
    // Nor does it hold anything when it is back.
    Object.assign(getters, { getDevices: [device, second], getCurrentDevice: second });
    expect([...heldKeys()]).toEqual([]);
    scope.stop();
  });
});

it('drives the program by what is printed on a controller that is mapped differently', () => {
  const released = { Mapped: state(), Original: state() };
  const pressed = { Mapped: state('SQU'), Original: state('CRO') };
  expect(tell(released, pressed)).toBe('Select, A, X');
  expect(tell(released, pressed, true)).toBe('X');
  expect(tell(state(), pressed)).toBe('X');
  getters.ButtonTestRawKeyMode = true;
  expect(tell(released, pressed, true)).toBe('Select, A');

  getters.getDevices = [{ ...device, GamepadInputDispatch: { mode: 'disabled' } }];
  expect(tell(released, pressed)).toBe('');
  expect(tell(state(), state('CRO'))).toBe('Select, A');
});

it('repeats a held direction faster and faster until any direction is released', () => {
  const times: number[] = [];
  const start = Date.now();
  stops.push(Bus.on('onGamepadNavigation', () => void times.push(Date.now() - start)));
  tell(state(), state('DPad_Down'));
  vi.advanceTimersByTime(1000);
  expect(times).toEqual([0, 500, 635, 756, 865, 963]);
  vi.advanceTimersByTime(1500);
  expect(times.at(-1)! - times.at(-2)!).toBe(5);

  tell(state('DPad_Down'), state('DPad_Down', 'LS_Left'));
  tell(state('DPad_Down', 'LS_Left'), state('LS_Left'));
  vi.advanceTimersByTime(1000);
  expect(heard).toEqual(['-DPad_Down']);
});

it.each([
  ['plain', (side: GamepadState): AnyGamepadState => side],
  ['dual', (side: GamepadState): AnyGamepadState => ({ Mapped: side, Original: sticks })],
])('knows what is held from the changes of a %s state', (path, stateOf) => {
  getters.getCurrentDevice = { deviceId: path };
  for (const [oldState, newState] of [
    [state('CRO'), state('CRO')],
    [sticks, { ...sticks, ls: { x: 1, y: 0 } }],
    [
      { ...sticks, SQU: false },
      { ...sticks, SQU: true },
    ],
  ])
    dispatchGamepadState({ path, oldState: stateOf(oldState!), newState: stateOf(newState!) }, () => false);
  expect([...heldKeys()]).toEqual(['Select', 'CRO', 'SQU']);
});

it('ends a held direction when its controller falls silent, and clicks nothing', () => {
  tell(state(), { ...state('CRO', 'DPad_Down'), LeftTrigger: 9 });
  heard = [];
  dispatchSilence('V6', () => false);
  vi.advanceTimersByTime(1000);
  expect(heard).toEqual(['-Select?', '-A?', '-DPad_Down?']);
  expect(tell({ ...state(), LeftTrigger: 9 }, state())).toBe('LT 0');
});
