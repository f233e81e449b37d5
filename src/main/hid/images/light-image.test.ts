import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import { getDefaultProfileZ9CE, lightProfileResolverZ9CE } from '../families/z9ce.ts';
import { getDefaultProfileH5ProCE, lightProfileResolverH5ProCE } from '../families/h5-pro-ce.ts';
import { getDefaultProfileW4_8K, lightProfileResolverW4_8K } from '../families/w4-8k.ts';

const zone = { h: 300, s: 1, v: 2 };

it.each<[string, typeof lightProfileResolverZ9CE, number, number, PlainObject, Record<number, number>]>([
  [
    'Z9CE',
    lightProfileResolverZ9CE,
    102,
    100,
    { Animation2: { light: { rainbowHueOffset: 7 }, color: { home: zone } } },
    { 31: 7, 36: 1, 37: 44, 38: 1, 39: 2 },
  ],
  [
    'H5ProCE',
    lightProfileResolverH5ProCE,
    165,
    160,
    { Animation1: { light: { radarSpeed: 7 }, color: { upperLeft: zone } }, ReportRate: 3 },
    { 9: 7, 16: 1, 17: 44, 18: 1, 19: 2, 164: 3 },
  ],
  [
    'W4_8K',
    lightProfileResolverW4_8K,
    229,
    220,
    {
      Animation5: { light: { homeRgbPhantomSpeed: 7 }, color: { profileNum: zone } },
      DeviceId: [0, 0, 0, 9],
    },
    { 179: 7, 212: 1, 213: 44, 214: 1, 215: 2, 228: 9 },
  ],
])('stores every light of a %s at its offset', (_, { fromBytes, fromModel }, length, flags, edit, bytes) => {
  const image = Array(length).fill(0);
  expect(fromModel(deepAssign(fromBytes(image), { Light: edit }), image)).toEqual(
    Object.assign([...image], bytes),
  );

  const random = [...createHash('shake256', { outputLength: length }).digest()];
  random[flags] = 3;
  expect(fromModel(fromBytes(random), image)).toEqual(random.with(flags, 1));
});

it.each([
  ['120', 120],
  [120.7, 120],
  [70_000, undefined],
  [-1, undefined],
  ['red', undefined],
  [undefined, 0],
])('stores the hue %s as %s', (h, stored) => {
  const write = () =>
    lightProfileResolverZ9CE.fromModel(
      { Light: { Animation1: { color: { panel: { h } } } } },
      Array(102).fill(0),
    );
  if (stored === undefined) expect(write).toThrow('between 0 and 65535');
  else expect(write()[13]).toBe(stored);
});

it('has default lights that the controllers can store', () => {
  const repeated = (count: number, ...bytes: number[]): number[] => Array(count).fill(bytes).flat();
  const full = repeated(11, 100);
  const homeWhite = [0, 0, 0, 100];
  const h5ProCE = [1, ...full, ...repeated(4, 0, 60, 0, 100), ...homeWhite];
  const w4 = [1, 1, 1, 0, 0, ...full, ...repeated(4, 0, 60, 100, 100), ...repeated(3, ...homeWhite)];
  const device = [1, 10, 0, 100, 2];

  const defaults = getDefaultProfileH5ProCE(true);
  expect(getDefaultProfileZ9CE(true)).toEqual(defaults);
  expect(lightProfileResolverH5ProCE.fromModel({ ...defaults }, repeated(165, 0))).toEqual([
    ...repeated(5, ...h5ProCE),
    ...device,
  ]);
  expect(lightProfileResolverW4_8K.fromModel({ ...getDefaultProfileW4_8K(true) }, repeated(229, 0))).toEqual([
    ...repeated(5, ...w4),
    ...device,
    ...repeated(4, 0),
  ]);

  Object.assign((defaults.Light.Animation1 as { color: PlainObject }).color, { home: 'changed' });
  expect(getDefaultProfileH5ProCE(true).Light.Animation1).toEqual(defaults.Light.Animation2);
});
