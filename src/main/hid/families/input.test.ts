import { describe, expect, it } from 'vitest';
import { coloursIn } from '../../drivers/input/input-model.ts';
import { inputV6 } from './v6.ts';
import { inputW4_8K } from './w4-8k.ts';
import { inputZ9Lite } from './z9-lite.ts';

const report = (bytes: Record<number, number>, rest = 0): Uint8Array =>
  Object.assign(new Uint8Array(64).fill(rest), bytes);
const pressed = (state: object): string[] =>
  Object.entries(state).flatMap(([name, value]) => (value === true ? [name] : []));

describe('V6', () => {
  const centred = { 1: 128, 2: 128, 3: 128, 4: 128, 5: 8 };

  it.each<[Record<number, number>, string[], object]>([
    [{}, [], { Directional: '8', ls: { x: 0, y: 0 }, rs: { x: 0, y: 0 } }],
    [{ 5: 0x18 }, ['SQU'], { Directional: '8' }],
    [{ 5: 0x01 }, ['DPad_Up', 'DPad_Up_Right', 'DPad_Right'], { Directional: '1' }],
    [{ 5: 0x07 }, ['DPad_Up', 'DPad_Left', 'DPad_Left_Up'], { Directional: '7' }],
    [{ 1: 192, 2: 191 }, ['LS_Right'], { ls: { x: 0.5039, y: 0.4961 } }],
    [{ 3: 0, 4: 255 }, ['RS_Down', 'RS_Left'], { rs: { x: -1, y: 1 } }],
    [{ 3: 127, 4: 1 }, ['RS_Up'], { rs: { x: -0.0078, y: -0.9922 } }],
    [{ 6: 0x84, 7: 0x39, 60: 0x10, 9: 7 }, ['L2', 'R3', 'Home', 'FR1'], { RightTrigger: 7 }],
  ])('reads %o', (bytes, controls, values) => {
    const state = inputV6.controls.parse(report({ ...centred, ...bytes }));
    expect(pressed(state)).toEqual(controls);
    expect(state).toMatchObject(values);
  });

  it('reads battery, recording and colours', () => {
    const { status, colours } = inputV6;
    expect(status!.liveState(report({ 35: 1, 36: 80, 53: 0x11 }))).toEqual({
      chargeState: 1,
      batteryLevel: 80,
      macroRecordState: true,
      recordKey: 'FL1',
    });
    expect(status!.liveState(report({ 53: 0x20 }))).toMatchObject({
      macroRecordState: false,
      recordKey: 'FR1',
    });
    expect(coloursIn(report({ 37: 2, 41: 9 }), colours!)).toMatchObject({
      ConfigIndex: 2,
      rgbLowerLeft: { R: 9, G: 0, B: 0 },
    });
  });
});

describe('Z9Lite', () => {
  it.each<[Record<number, number>, string[], object]>([
    [{}, [], { Directional: '0', ls: { x: 0, y: 0 } }],
    [{ 2: 9 }, ['DPad_Up', 'DPad_Up_Right', 'DPad_Right'], { Directional: '9' }],
    [{ 2: 3 }, [], { Directional: '3' }],
    [{ 8: 0, 9: 0x80 }, ['LS_Down'], { ls: { x: 0, y: 1 } }],
    [{ 10: 0, 11: 0x40 }, [], { rs: { x: 0.5, y: 0 } }],
    [{ 10: 0x10, 11: 0x40 }, ['RS_Right'], { rs: { x: 0.5005, y: 0 } }],
    [{ 4: 254, 5: 255, 14: 4, 20: 1 }, ['R2', 'FL1', 'RealB'], { LeftTrigger: 254 }],
  ])('reads %o', (bytes, controls, values) => {
    const state = inputZ9Lite.controls.parse(report({ 0: 16, 1: 20, ...bytes }));
    expect(pressed(state)).toEqual(controls);
    expect(state).toMatchObject(values);
  });

  it('reads the physical stick buttons and turbo', () => {
    const state = inputZ9Lite.status!.liveState(report({ 14: 16, 19: 1 }));
    expect(state).toEqual({ l3Raw: false, r3Raw: true, turboOn: true });
  });
});

it('reads the colours of a W4_8K by name and by number', () => {
  const [first, ninth] = [
    { R: 1, G: 2, B: 3 },
    { R: 7, G: 8, B: 9 },
  ];
  const reply = report({ 1: 24, 2: 4, 3: 1, 4: 2, 5: 3, 27: 7, 28: 8, 29: 9 }).subarray(0, 33);
  const colours = coloursIn(reply, inputW4_8K.colours!);
  expect(colours).toMatchObject({
    ConfigIndex: 4,
    rgbHome: first,
    rgb5: first,
    rgbLowerLeft: ninth,
    rgb1: ninth,
  });
  expect(Object.keys(colours!)).toHaveLength(21);
});
