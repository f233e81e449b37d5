import { createHash } from 'node:crypto';
import { describe, expect, it, vi } from 'vitest';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { CurvePoint, Profile } from '#common/records/profile.ts';
import { log } from '../../support/log.ts';
import { profileResolverZ9CE } from '../families/z9ce.ts';
import { profileResolverH5ProCE } from '../families/h5-pro-ce.ts';
import { profileResolverW4_8K } from '../families/w4-8k.ts';
import { createProfileResolver } from './profile-image.ts';
import { rulesWithJitterFilter } from './profile-rules.ts';
import { protocols } from '../protocol/protocol.ts';
import { writtenImage } from './written-image.fixture.ts';

const KB_A = 92;
const families = { Z9CE: profileResolverZ9CE, H5ProCE: profileResolverH5ProCE, W4_8K: profileResolverW4_8K };
type Model = keyof typeof families;

const imageWith = (model: Model, bytes: Record<number, number> = {}): number[] =>
  Object.assign(Array(protocols[model].EveryPacketLength).fill(0), bytes);
const read = (model: Model, bytes?: Record<number, number>): Profile =>
  families[model].fromBytes(imageWith(model, bytes)) as Profile;
const written = (model: Model): number[] => writtenImage(families[model], protocols[model].EveryPacketLength);

/** Random bytes that are the same in every run. None is 0, so everything is on. */
const randomBytes = (outputLength: number, round: number): number[] =>
  Array.from(createHash('shake256', { outputLength }).update(`${round}`).digest(), (byte) => byte || 1);

const differences = (a: number[], b: number[]): number[] => [...a.keys()].filter((at) => a[at] !== b[at]);

/** The bytes that an edit changes, by their offsets. */
function changes(model: Model, edit: PlainObject): Record<number, number> {
  const held = written(model);
  const profile = deepAssign(families[model].fromBytes(held), edit);
  const image = families[model].fromModel(profile, held);
  return Object.fromEntries(differences(image, held).map((at) => [at, image[at]!]));
}

const points = (...places: [x: number, y: number][]): CurvePoint[] => places.map(([x, y]) => ({ x, y }));

/** Returns copies of a value. In each of them, `replacement` has replaced another member, at any depth. */
function* withReplacedMembers(value: unknown, replacement: unknown): Generator<unknown> {
  yield replacement;
  if (typeof value !== 'object' || value === null) return;
  for (const [name, member] of Object.entries(value))
    for (const changed of withReplacedMembers(member, replacement))
      yield Array.isArray(value) ? value.with(Number(name), changed) : { ...value, [name]: changed };
}

it('refuses a layout that does not fill the image', () => {
  const rules = { ...rulesWithJitterFilter, functionKeys: ['FL1', 'FR1', 'FL2', 'FR2'] };
  expect(() => createProfileResolver(protocols.W4_8K, rules)).toThrow('1070 bytes for an image of 1408');
});

it('reads only images of the right length', () => {
  const error = vi.spyOn(log, 'error').mockImplementation(() => {});
  expect(profileResolverH5ProCE.fromBytes(Array(1069).fill(0))).toEqual({});
  expect(error).toHaveBeenCalledWith('Profile Length Error: 1069, expected 1070');
  error.mockRestore();
});

it.each([
  ['Z9CE', { 1837: 1, 1878: 2 }],
  ['H5ProCE', { 992: 1, 1033: 2 }],
  ['W4_8K', { 1330: 1, 1371: 2 }],
] as const)(
  'keeps all bytes of a %s if no value has changed, everything is on and the gyro has an axis',
  (model, gyroAxes) => {
    const error = vi.spyOn(log, 'error').mockImplementation(() => {});
    const { fromBytes, fromModel } = families[model];
    for (let round = 0; round < 100; round++) {
      const image = Object.assign(randomBytes(protocols[model].EveryPacketLength, round), gyroAxes);
      expect(fromModel(fromBytes(image), image)).toEqual(image);
    }
    error.mockRestore();
  },
);

describe('an invalid value', () => {
  const values = [NaN, -1, 1e9, 0.5, '50', 'x', null, {}, Array(40).fill({ key: 'KB_A', hold: 1e9, x: 'y' })];

  it.each([
    ['Z9CE', 'KeyProfiles', 'Ext7', 1528, 169],
    ['Z9CE', 'KeyProfiles', 'R2', 1729, 32],
    ['Z9CE', 'KeyProfiles', 'Ext8', 1915, 10],
    ['Z9CE', 'Sticks', 'Right', 1797, 36],
    ['Z9CE', 'Motion', 'Tilt', 1874, 41],
    ['H5ProCE', 'KeyProfiles', 'FR2', 683, 169],
    ['H5ProCE', 'KeyProfiles', 'L2', 852, 32],
    ['H5ProCE', 'Motion', 'Aim', 988, 41],
    ['W4_8K', 'KeyProfiles', 'FR3', 1021, 169],
    ['W4_8K', 'KeyProfiles', 'R2', 1222, 32],
    ['W4_8K', 'Motion', 'Tilt', 1367, 41],
  ] as const)('changes only the bytes of its entry: %s %s %s', (model, section, name, offset, size) => {
    const held = written(model);
    const entry = (read(model)[section] as PlainObject)[name];
    const touched = new Set<number>();
    for (const badEntry of values.flatMap((value) => [...withReplacedMembers(entry, value)])) {
      try {
        const image = families[model].fromModel({ [section]: { [name]: badEntry } }, held);
        for (const at of differences(image, held)) touched.add(at);
      } catch {
        // An error is fine, as the change is then refused as a whole.
      }
    }
    expect(touched.size).toBeGreaterThan(5);
    expect([...touched].filter((at) => at < offset || at >= offset + size)).toEqual([]);
  });

  it('is refused when a dead zone cannot hold it', () => {
    const edit = { Sticks: { Left: { deadzone: { endDeadzone: 70_000 } } } };
    expect(() => changes('H5ProCE', edit)).toThrow('between 0 and 65535');
  });
});

it.each<[string, Model, PlainObject, Record<number, number>]>([
  [
    'a dead zone and the curve in it',
    'H5ProCE',
    { KeyProfiles: { L2: { deadzone: { endDeadzone: 950 } } } },
    { 858: 182, 876: 57, 878: 128, 880: 198 },
  ],
  [
    'the keys that switch the gyro on',
    'H5ProCE',
    { Motion: { Aim: { triggerKey: 'L1' } } },
    { 989: 5, 990: 255, 991: 255 },
  ],
  [
    'a reversed yaw',
    'W4_8K',
    { Motion: { Tilt: { advanceMap: { reverseHorizontal_Yaw: true } } } },
    { 1397: 1 },
  ],
  ['a jitter filter', 'W4_8K', { Sticks: { Right: { advanceMap: { antiJitter: -15 } } } }, { 50: 1 }],
  ['a coarser stick', 'Z9CE', { BasicInfo: { extend: { stickResolution: 1 } } }, { 48: 3 }],
  [
    'a touch',
    'Z9CE',
    { KeyProfiles: { Ext9: { sensitivity: 58, triggerMode: 1 } } },
    { 1932: 1, 1933: 9, 1934: 0 },
  ],
  ['a key', 'Z9CE', { KeyProfiles: { Ext1: { key: { mapKeys: ['KB_A'] } } } }, { 516: 1, 517: KB_A }],
])('writes %s', (_, model, edit, bytes) => {
  expect(changes(model, edit)).toEqual(bytes);
});

it('shows sections that are off with their defaults', () => {
  const { KeyProfiles, Sticks, Motion } = read('H5ProCE');
  const deadzone = { beginDeadzone: 50, endDeadzone: 1000, beginAntiDeadzone: 0, endAntiDeadzone: 1000 };
  const line = points([5, 0], [29, 25], [53, 50], [76, 75], [100, 100]);
  expect(KeyProfiles.R2).toMatchObject({ deadzone, curve: { points: [{ x: 25, y: 25 }, {}, {}] } });
  expect(Sticks.Right).toMatchObject({
    rawEnabled: true,
    deadzone,
    curve: { points: line },
    advanceMap: { outputType: 2, antiJitter: 0 },
  });
  expect(Motion).toMatchObject({ Tilt: { triggerKey: [], deadzone, curve: { points: line } } });
});

it.each<[string, Model, Record<number, number>, PlainObject]>([
  [
    'the output of a gyro whose mapping is off',
    'W4_8K',
    { 1400: 2 },
    { Motion: { Tilt: { advanceMap: { outputType: 2 } } } },
  ],
  ['the same of a Z9CE', 'Z9CE', { 1907: 2 }, { Motion: { Tilt: { advanceMap: { outputType: 1 } } } }],
  [
    'a jitter filter beyond its range',
    'W4_8K',
    { 49: 30 },
    { Sticks: { Left: { advanceMap: { antiJitter: 10 } } } },
  ],
  ['the weakest touch', 'Z9CE', { 1933: 255 }, { KeyProfiles: { Ext9: { sensitivity: 0 } } }],
  [
    'keys that switch the gyro on',
    'W4_8K',
    { 1327: 255, 1328: 5 },
    { Motion: { Aim: { triggerKey: ['L1'] } } },
  ],
])('reads %s', (_, model, bytes, profile) => {
  expect(read(model, bytes)).toMatchObject(profile);
});

it.each<[string, PlainObject, Record<number, number>]>([
  ['curvature', { curve: { curvature: 50 } }, { 873: 50 }],
  ['second point', { curve: { points: points([23, 25], [60, 55], [73, 81]) } }, { 878: 161 }],
  ['dead zone', { deadzone: { endDeadzone: 950 } }, { 858: 182, 876: 46, 878: 116, 880: 191 }],
])('changes only the points of a stored curve that depend on its %s', (_, trigger, bytes) => {
  const image = imageWith('H5ProCE');
  image.splice(854, 9, 1, 0, 73, 3, 141, 0, 33, 3, 203);
  image.splice(871, 13, 1, 2, 37, 0, 0, 50, 61, 120, 140, 200, 211, 255, 255);
  const after = profileResolverH5ProCE.fromModel({ KeyProfiles: { L2: trigger } }, image);
  expect(after).toEqual(Object.assign([...image], bytes));
});

it('switches nothing on with the jitter filter', () => {
  const edit = { Sticks: { Left: { advanceMap: { antiJitter: 5 } } } };
  expect(profileResolverW4_8K.fromModel(edit, imageWith('W4_8K'))).toEqual(imageWith('W4_8K', { 49: 16 }));
});

it('keeps a stored sensitivity that lies between two per cent', () => {
  const { fromBytes, fromModel } = profileResolverZ9CE;
  const image = imageWith('Z9CE', { 1933: 9 });
  expect(fromBytes(image)).toMatchObject({ KeyProfiles: { Ext9: { sensitivity: 57 } } });
  expect(fromModel(fromBytes(image), image).slice(1933)).toEqual([9, 0]);
});
