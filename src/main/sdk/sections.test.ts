import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { z8MPro } from './build1/models.ts';
import { sectionsBuild1 } from './build1/sections.ts';
import { sectionsZ8M2, sectionsZ9XS } from './build2/sections.ts';
import { sectionsP6S, slotNameP6S, slotSectionsP6S } from './p6s/sections.ts';
import type { ProfilePart } from './stored-records.ts';

const models = {
  Z9Pro: sectionsBuild1({ maxMacroSteps: 12, timeUnit: 1 }),
  Z8MPro: sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 }),
  Z8M2: sectionsZ8M2,
  Z9XS: sectionsZ9XS,
  P6S: { ...slotSectionsP6S, ...sectionsP6S, ProfileName: slotNameP6S(1) },
};

const randomImage = (outputLength: number, round: number): Uint8ClampedArray =>
  Uint8ClampedArray.from(createHash('shake256', { outputLength }).update(`${round}`).digest());

const sections = Object.entries(models).flatMap(([model, parts]) =>
  Object.entries<ProfilePart<unknown, never>>(parts).map(([name, part]) => ({
    name: `${model} ${name}`,
    part,
  })),
);

it.each(sections)('$name: reading changes no byte', ({ part: { field, records } }) => {
  expect(field.size).toBe(records.reduce((size, record) => size + record.size, 0));
  for (let round = 0; round < 20; round++) {
    const image = randomImage(field.size, round);
    const written = image.slice();
    field.write(written, 0, field.read(image, 0));
    expect(written).toEqual(image);
  }
});

/** The bytes that an edit changes in a section whose records are all zeros, by their index. */
function changedBytes(part: ProfilePart<unknown, never>, edit: PlainObject): Record<number, number> {
  const { field } = part;
  const image = new Uint8ClampedArray(field.size);
  field.write(image, 0, deepAssign(field.read(image, 0) as PlainObject, edit));
  return Object.fromEntries([...image.entries()].filter(([, byte]) => byte));
}

const { Z8MPro, Z8M2, Z9XS, P6S } = models;
const ends = { deadzone: { endDeadzone: 95 } };
const fifthPoint = [...Array(4).fill({ x: 0, y: 0 }), { x: 77, y: 77 }];
const home = { color: { home: { h: 360.9, s: 100, v: 50 } } };

it.each<[string, ProfilePart<unknown, never>, PlainObject, Record<number, number>]>([
  ['a raw stick of build 1', Z8MPro.Sticks, { Left: { rawEnabled: false } }, { 20: 1 }],
  ['a raw stick of build 2', Z8M2.Sticks, { Left: { rawEnabled: true } }, { 8: 1 }],
  [
    'a stick that moves the mouse',
    Z8MPro.Sticks,
    { Left: { advanceMap: { outputType: 4, mouseDpi: 30, reverseVertical: true } } },
    { 2: 40, 3: 80, 5: 1, 6: 1, 7: 1, 8: 30, 9: 30, 11: 1 },
  ],
  [
    'a wheel, whose outline is four keys',
    Z8MPro.Sticks,
    { Left: { advanceMap: { outputType: 3, wheelMapping: { outline: 'CRO', up: 'KB_A' } } } },
    {
      2: 40,
      3: 80,
      6: 2,
      7: 1,
      ...Object.fromEntries([0, 1, 2, 3].flatMap((key) => [11, 12, 13].map((at) => [34 + 21 * key + at, 1]))),
      129: 2,
      130: 2,
      132: 4,
    },
  ],
  [
    'the fifth point of a curve',
    Z9XS.Sticks,
    { Left: { curve: { points: fifthPoint } } },
    { 20: 77, 21: 77 },
  ],
  ['the end of a trigger', Z9XS.KeyProfiles, { L2: ends }, { 138: 95 }],
  ['the same from the other side', Z8M2.KeyProfiles, { L2: ends }, { 138: 5 }],
  ['whole hues', Z8M2.Light, home, { 8: 104, 9: 1, 10: 100, 11: 50 }],
  [
    'the brightness of the panel',
    Z8MPro.Light,
    { light: { brightness: 50 }, dpad: { smartStartStop: false } },
    { 0: 50, 6: 1, 64: 50 },
  ],
  [
    'nothing that another section sets',
    Z9XS.Light,
    { dpad: { type: 1, mode: 1, layout: 2, fastTrigger: true } },
    { 5: 2 },
  ],
  ['minutes', P6S.GamepadInfo, { sleepTime: 300 }, { 0: 44, 1: 1 }],
  ['a motor', P6S.BasicInfo, { motor: { leftMotor: 3 } }, { 0: 75 }],
  [
    'a stand',
    P6S.Light,
    { light: { speed: 62 }, color: { h: 30, s: 50, b: 80 } },
    { 1: 204, 2: 153, 3: 102, 5: 2 },
  ],
  ['a milder end', P6S.Sticks, { Left: { deadzone: { endDeadzone: 900 } } }, { 23: 100 }],
  [
    'a wheel that turns off the microphone',
    P6S.Sticks,
    { Right: { advanceMap: { outputType: 3, wheelMapping: { up: 'KB_NUM_MIC_MUTE', left: 'Shift' } } } },
    { 55: 3, 65: 5, 66: 8 },
  ],
  ['keys of the gyro', P6S.Motion, { Aim: { triggerKey: ['L2', 'R1'] } }, { 2: 5, 3: 7, 4: 255 }],
])('stores %s', (_, part, edit, bytes) => {
  expect(changedBytes(part, edit)).toEqual(bytes);
});

const line = (...values: number[]) =>
  Array.from({ length: values.length / 2 }, (_, at) => ({ x: values[2 * at]!, y: values[2 * at + 1]! }));
const deadzone = { beginDeadzone: 1, endDeadzone: 100, beginAntiDeadzone: 2, endAntiDeadzone: 99 };
const three = { deadzone, curve: { type: 3, curvature: 4, points: line(5, 6, 7, 8, 9, 100) } };
const five = { deadzone, curve: { type: 3, curvature: 4, points: line(0, 100, 5, 6, 7, 8, 9, 10, 11, 12) } };
const fine = {
  deadzone: { beginDeadzone: 1000, endDeadzone: 999, beginAntiDeadzone: 300, endAntiDeadzone: 1 },
  curve: five.curve,
};
const fineBytes = 'e803 0100 2c01 e703 03 04 0000e803 32003c00 46005000 5a006400 6e007800';
const wheel = { up: 'KB_A', under: 'MS_WHEEL_DOWN', left: 'KB_NUM_STOP', right: 'InnerRStickUp' };
const wheelBytes = '0204 03ff 05b7 01f9';
const dark = { h: 0, s: 0, v: 0 };

it.each<[string, ProfilePart<unknown, never>, PlainObject, bytes: string]>([
  [
    'stick of build 1',
    Z8MPro.Sticks,
    {
      Left: {
        ...three,
        rawEnabled: false,
        advanceMap: { outputType: 2, reverseHorizontal: true, cross: 11, axisRatio: 12, mouseDpi: 13 },
      },
    },
    '00 0b 2850 0100 03 01 0d0d 0100  0000000000000000 01 0c 0102 0506 0708 0964 6463 03 04',
  ],
  [
    'gyro of build 1',
    Z8MPro.Motion,
    {
      ...three,
      ...{ outputTriggerRange: 11, mappingType: 1, orientation: 2, triggerKey: 'L2', activateBehavior: 3 },
      advanceMap: { outputType: 4, reverseVertical: true, cross: 12, axisRatio: 13, stickSensitivityX: 14 },
    },
    '00000000000000 0d 0102 0506 0708 0964 6463 03 04  0c 0b 04 01 02 05 03 0e0e 0001',
  ],
  [
    'lights of build 1',
    Z8MPro.Light,
    {
      light: { brightness: 1, speed: 2, mode: 5 },
      dpad: { type: 1, mode: 3, layout: 2, smartStartStop: true, fastTrigger: false },
      color: { abxy: [dark, dark, dark, { h: 360, s: 7, v: 8 }], home: { h: 255, s: 9, v: 10 } },
    },
    `010205 010302000100 ${'00'.repeat(13)} 68010708 ${'00'.repeat(17)} 00 ff00090a ${'00'.repeat(12)} 00 00000001`,
  ],
  [
    'trigger',
    Z9XS.KeyProfiles,
    { L2: { ...three, hairTrigger: { enabled: true, mode: 2, beginRange: 11, endRange: 12 } } },
    `${'00'.repeat(6 * 21)} 00 02 0b0c 0102 0506 0708 0964 6463 03 04`,
  ],
  [
    'stick of a Z9XS',
    Z9XS.Sticks,
    { Left: { ...five, rawEnabled: true, advanceMap: { axisRatio: 12 } } },
    '0000000000000000 01 0c 0102 0064 0506 0708 090a 0b0c 6463 03 04',
  ],
  [
    'gyro of a Z9XS',
    Z9XS.Motion,
    {
      Aim: {
        ...five,
        ...{ activateBehavior: 3, triggerKey: 'NC', orientation: 2 },
        advanceMap: { outputType: 4, mouseDpi: 11, axisRatio: 12, reverseHorizontal_Yaw: true },
      },
    },
    '00 03 ff 02 02 0b 0c 01640263 03 04 0064 0506 0708 090a 0b0c 000100',
  ],
  [
    'stick of a P6S',
    P6S.Sticks,
    {
      Left: {
        ...fine,
        rawEnabled: true,
        advanceMap: {
          ...{ outputType: 3, cross: 11, mouseDpi: 12, axisRatio: 13, reverseVertical: true },
          wheelMapping: { outline: 'CRO', ...wheel },
        },
      },
    },
    `00 03 0b 0101010101010101 ${wheelBytes} 0c 0d ${fineBytes} 0001 01`,
  ],
  [
    'gyro of a P6S',
    P6S.Motion,
    {
      Aim: {
        ...fine,
        ...{ activateBehavior: 3, triggerKey: ['FR1', 'NC', 'CRO'], orientation: 2 },
        advanceMap: {
          ...{ outputType: 4, stickSensitivity: 11, mouseDpi: 12, cross: 13, axisRatio: 14 },
          ...{ reverseHorizontal: true, wheelMapping: wheel },
        },
      },
    },
    `00 03 25ff01 02 02 ${wheelBytes} 0b 0c 0d 0e ${fineBytes} 010000`,
  ],
])('stores each value in its own bytes: %s', (_, { field }, value, bytes) => {
  const stored = new Uint8ClampedArray(field.size);
  stored.set(Buffer.from(bytes.replaceAll(' ', ''), 'hex'));
  expect(field.read(stored, 0)).toMatchObject(value);
  const image = new Uint8ClampedArray(field.size);
  field.write(image, 0, deepAssign(field.read(image, 0) as PlainObject, value));
  expect(image).toEqual(stored);
});

it('reads an unknown output type as the default', () => {
  const outputs = ['Sticks', 'Motion'].flatMap((name) => {
    const { field } = P6S[name as 'Sticks'] as ProfilePart<unknown, never>;
    const image = new Uint8ClampedArray(field.size).fill(9);
    return Object.values(field.read(image, 0) as Record<string, PlainObject>);
  });
  expect(outputs.map(({ advanceMap }) => (advanceMap as PlainObject).outputType)).toEqual([1, 2, 2, 2]);
});

it('reads yaw and roll together as roll for the tilting of a P6S', () => {
  const image = new Uint8ClampedArray(P6S.Motion.field.size).fill(2);
  expect(P6S.Motion.field.read(image, 0)).toMatchObject({
    Aim: { orientation: 2 },
    Tilt: { orientation: 1 },
  });
});

it.each(['Sticks', 'Motion'] as const)('removes the keys of a wheel when %s are reset', (name) => {
  const { field } = Z8MPro[name] as ProfilePart<PlainObject, never>;
  const image = new Uint8ClampedArray(field.size);
  const set = (edit: PlainObject): void => field.write(image, 0, deepAssign(field.read(image, 0), edit));
  const sectionWith = (advanceMap: PlainObject): PlainObject =>
    name === 'Sticks' ? { Left: { advanceMap } } : { advanceMap };
  const keys = { up: 'CRO', under: 'KB_A', left: 'CIR', right: 'TRI' };
  set(z8MPro.resets[name]!({} as Profile)[name] as PlainObject);
  const imageAfterReset = image.slice();
  set(sectionWith({ outputType: 3, wheelMapping: keys }));
  expect(field.read(image, 0)).toMatchObject(sectionWith({ wheelMapping: keys }));
  set(z8MPro.resets[name]!({} as Profile)[name] as PlainObject);
  expect(image).toEqual(imageAfterReset);
});

it('reads a colour as it was set, even if the record has lost its hue or saturation', () => {
  const { field } = P6S.Light;
  const image = new Uint8ClampedArray(field.size);
  const set = (color: PlainObject): unknown => {
    const value = field.read(image, 0);
    field.write(image, 0, deepAssign(value, { color }) as typeof value);
    return field.read(image, 0).color;
  };
  set({ h: 120, s: 100, b: 100 });
  expect(set({ s: 0 })).toEqual({ h: 120, s: 0, b: 100 });
  expect([...image.subarray(1, 4)]).toEqual([255, 255, 255]);
  set({ b: 0 });
  set({ s: 100, b: 100 });
  expect([...image.subarray(1, 4)]).toEqual([0, 255, 0]);
  // Another colour has come from the controller.
  image.set([255, 0, 0], 1);
  expect(field.read(image, 0).color).toEqual({ h: 0, s: 100, b: 100 });
});
