import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { z8MPro } from './build1/models.ts';
import { sectionsV1 } from './build1/sections.ts';
import { sectionsZ8M2, sectionsZ9XS } from './build2/sections.ts';
import { sectionsP6S, slotNameP6S, slotSectionsP6S } from './p6s/sections.ts';
import type { Part } from './places.ts';

const models = {
  Z9Pro: sectionsV1({ macroSteps: 12, unit: 1 }),
  Z8MPro: sectionsV1({ macroSteps: 32, unit: 8 }),
  Z8M2: sectionsZ8M2,
  Z9XS: sectionsZ9XS,
  P6S: { ...slotSectionsP6S, ...sectionsP6S, ProfileName: slotNameP6S(1) },
};

const randomImage = (outputLength: number, round: number): Uint8ClampedArray =>
  Uint8ClampedArray.from(createHash('shake256', { outputLength }).update(`${round}`).digest());

const sections = Object.entries(models).flatMap(([model, parts]) =>
  Object.entries<Part<unknown, never>>(parts).map(([name, part]) => ({ name: `${model} ${name}`, part })),
);

it.each(sections)('$name: reading changes no byte', ({ part: { field, places } }) => {
  expect(field.size).toBe(places.reduce((size, place) => size + place.size, 0));
  for (let round = 0; round < 20; round++) {
    const image = randomImage(field.size, round);
    const written = image.slice();
    field.write(written, 0, field.read(image, 0));
    expect(written).toEqual(image);
  }
});

/** The bytes that an edit changes in records that are all zeros, by their place among the section's. */
function changes(part: Part<unknown, never>, edit: PlainRecord): Record<number, number> {
  const { field } = part;
  const image = new Uint8ClampedArray(field.size);
  field.write(image, 0, deepAssign(field.read(image, 0) as PlainRecord, edit));
  return Object.fromEntries([...image.entries()].filter(([, byte]) => byte));
}

const { Z8MPro, Z8M2, Z9XS, P6S } = models;
const ends = { deadzone: { endDeadzone: 95 } };
const fifthPoint = [...Array(4).fill({ x: 0, y: 0 }), { x: 77, y: 77 }];
const home = { color: { home: { h: 360.9, s: 100, v: 50 } } };

it.each<[string, Part<unknown, never>, PlainRecord, Record<number, number>]>([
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
  expect(changes(part, edit)).toEqual(bytes);
});

it('reads an output that nobody knows as the one that is usual there', () => {
  const outputs = ['Sticks', 'Motion'].flatMap((name) => {
    const { field } = P6S[name as 'Sticks'] as Part<unknown, never>;
    const image = new Uint8ClampedArray(field.size).fill(9);
    return Object.values(field.read(image, 0) as Record<string, PlainRecord>);
  });
  expect(outputs.map(({ advanceMap }) => (advanceMap as PlainRecord).outputType)).toEqual([1, 2, 2, 2]);
});

it.each(['Sticks', 'Motion'] as const)('leaves no key on a wheel whose %s are reset', (name) => {
  const { field } = Z8MPro[name] as Part<PlainRecord, never>;
  const image = new Uint8ClampedArray(field.size);
  const set = (edit: PlainRecord): void => field.write(image, 0, deepAssign(field.read(image, 0), edit));
  const of = (advanceMap: PlainRecord): PlainRecord =>
    name === 'Sticks' ? { Left: { advanceMap } } : { advanceMap };
  const keys = { up: 'CRO', under: 'KB_A', left: 'CIR', right: 'TRI' };
  set(z8MPro.resets[name]!({} as Profile)[name] as PlainRecord);
  const fresh = image.slice();
  set(of({ outputType: 3, wheelMapping: keys }));
  expect(field.read(image, 0)).toMatchObject(of({ wheelMapping: keys }));
  set(z8MPro.resets[name]!({} as Profile)[name] as PlainRecord);
  expect(image).toEqual(fresh);
});

it('keeps a colour as it was set, also where the record has none of it left', () => {
  const { field } = P6S.Light;
  const image = new Uint8ClampedArray(field.size);
  const set = (color: PlainRecord): unknown => {
    const held = field.read(image, 0);
    field.write(image, 0, deepAssign(held, { color }) as typeof held);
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
