import { describe, expect, it } from 'vitest';
import type { DualGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { inputZ9CE } from '../../hid/families/z9ce.ts';
import { inputH5ProCE } from '../../hid/families/h5-pro-ce.ts';
import { inputW4_8K } from '../../hid/families/w4-8k.ts';
import { calibrationIn, coloursIn, macroStateIn, type InputModel } from './input-model.ts';
import { keyCodecs } from '../../hid/protocol/key-codes.ts';

type Bytes = Record<number, number>;

/** The bytes of a dual input report with centred sticks and a released D-pad. */
const atRest: Bytes = { 1: 128, 2: 128, 3: 128, 4: 128, 5: 8, 54: 128, 55: 128, 56: 128, 57: 128, 58: 8 };
/** An input report of a controller at rest, except for these bytes. */
const report = (bytes: Bytes): Uint8Array => Object.assign(new Uint8Array(64), atRest, bytes);

const pressedKeys = (state: GamepadState): string =>
  Object.keys(state)
    .filter((name) => state[name] === true)
    .join(' ');

describe.each<[string, InputModel, [Bytes, mapped: string, original: string, values?: object][]]>([
  [
    'Z9CE',
    inputZ9CE,
    [
      [{ 61: 0x41 }, 'Ext1 Ext7', 'Ext1 Ext7'],
      [{ 8: 1, 9: 2, 62: 3, 63: 4 }, '', '', { Mapped: { LeftTrigger: 1 }, Original: { RightTrigger: 4 } }],
      [{ 54: 255, 50: 255, 55: 0 }, '', 'LS_Up LS_Right', { Original: { ls: { x: 1, y: -1 } } }],
      [{ 57: 128, 53: 64 }, '', '', { Original: { rs: { x: 0, y: 0.002 } } }],
    ],
  ],
  [
    'H5ProCE',
    inputH5ProCE,
    [
      [{ 10: 0x0f, 63: 3 }, 'FL2 FR2', 'FL2 FR2'],
      [{ 54: 255, 26: 255, 57: 0, 29: 0 }, '', 'LS_Right RS_Up', { Original: { rs: { x: 0, y: -1 } } }],
    ],
  ],
  [
    'W4_8K',
    inputW4_8K,
    [
      [{ 63: 0x0c, 7: 0x38, 60: 0x30 }, 'FR1 M FL3 FR3', 'FR1 M FL3 FR3'],
      [{ 54: 192, 26: 255 }, '', 'LS_Right', { Original: { ls: { x: 0.5039, y: 0 } } }],
      [{ 5: 0x48, 58: 0x28, 59: 0x20 }, 'CIR RealOptions', 'CRO Options RealOptions'],
      [{ 5: 0x18, 58: 0x41 }, 'SQU RealB', 'DPad_Up DPad_Up_Right DPad_Right CIR RealB'],
      [{ 61: 7, 62: 9 }, '', '', { Original: { LeftTrigger: 7, RightTrigger: 9 } }],
    ],
  ],
])('%s', (_, { controls }, cases) => {
  it.each(cases)('reads %o as %s and %s', (bytes, mapped, original, values = {}) => {
    const state = controls.parse(report(bytes)) as DualGamepadState;
    expect(new Set(pressedKeys(state.Mapped).split(' '))).toEqual(new Set(mapped.split(' ')));
    expect(new Set(pressedKeys(state.Original).split(' '))).toEqual(new Set(original.split(' ')));
    expect(state).toMatchObject(values);
  });
});

it.each([
  [{ 1: 200, 54: 0, 61: 99, 8: 99 }, false],
  [{ 5: 0 }, true],
  [{ 58: 0x28 }, true],
  [{ 63: 1 }, true],
])('of %o, a key has changed: %s', (bytes, isChanged) => {
  expect(inputW4_8K.controls.isKeyChanged(report({}), report(bytes))).toBe(isChanged);
});

it('reads the key for which a macro is being recorded', () => {
  const { liveState } = inputZ9CE.status!;
  expect(liveState(report({ 27: 1, 28: 70, 29: 39 }))).toEqual({
    chargeState: 1,
    batteryLevel: 70,
    macroRecordState: true,
    recordKey: 'Ext9',
  });
  expect(liveState(report({}))).toMatchObject({ macroRecordState: false, recordKey: 0 });

  const stateFromReply = (key: number, status: number) =>
    macroStateIn(Uint8Array.of(16, 23, key, 0, status), keyCodecs.W4_8K);
  expect(stateFromReply(34, 2)).toEqual({ macroRecordState: 1, recordKey: 'FR3' });
  expect(stateFromReply(240, 1)).toEqual({ macroRecordState: 1, recordKey: 0 });
  expect(stateFromReply(34, 4)).toEqual({ macroRecordState: 2, recordKey: 0 });
  expect(stateFromReply(34, 5)).toBeUndefined();
});

it('reads the progress of a calibration, and colours unless the report is too short', () => {
  const parts = { LS: false, RS: true, LT: false, RT: false, Sensor: true };
  expect(calibrationIn(report({ 25: 0, 26: 0x12 }), 25)).toEqual({ isCalMode: true, ...parts });
  expect(calibrationIn(report({ 31: 1, 32: 0x12 }), 31)).toEqual({ isCalMode: false, ...parts });

  const colours = report({ 2: 4, 32: 7 });
  expect(coloursIn(colours, inputW4_8K.colours!)).toMatchObject({
    ConfigIndex: 4,
    rgbLowerRight: { R: 0, G: 0, B: 7 },
  });
  expect(coloursIn(colours.subarray(0, 32), inputW4_8K.colours!)).toBeUndefined();
});
