import { expect, it } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { profileResolverV6, resetsV6 } from '../families/v6.ts';
import { getDefaultProfileZ9CE, profileResolverZ9CE, resetsZ9CE } from '../families/z9ce.ts';
import { getDefaultProfileH5ProCE, profileResolverH5ProCE, resetsH5ProCE } from '../families/h5-pro-ce.ts';
import { getDefaultProfileW4_8K, profileResolverW4_8K, resetsW4_8K } from '../families/w4-8k.ts';

const zeros = (count: number): number[] => Array(count).fill(0);
const ones = (count: number): number[] => Array(count).fill(1);

// The bytes of each part of an image after a reset. Most parts begin with a switch.
const output = (stick: number): number[] => [1, 0, 0, 50, 50, stick, ...zeros(6)];
const yawOutput = (stick: number): number[] => [1, 0, 0, 0, 50, 50, stick, ...zeros(6), 50];
const hairTrigger = [0, 1, 100];
const triggerCurve = [1, 0, 100, 0, 0, 57, 64, 128, 128, 198, 191, 255, 255];
const trigger = (key: number, zone: readonly number[]): number[] => [
  key,
  key,
  ...zone,
  ...Array(5).fill(key),
  ...hairTrigger,
  ...triggerCurve,
];
const [YAW, NO_KEY] = [2, 255];

const coarse = [1, 10, 100, 0, 100, 1, 0, 100, 0, 0, 43, 64, 113, 128, 184, 191, 255, 255];
const coarseTriggers = [1, 2].flatMap(() => trigger(1, [1, 5, 95, 0, 100]));
const coarseSticks = [1, 2].flatMap((side) => [1, 0, ...coarse, ...output(side)]);
const coarseMotion = [1, 2].flatMap((stick) => [0, NO_KEY, YAW, ...coarse, ...output(stick)]);

const wholeZone = [1, 0, 0, 3, 232, 0, 0, 3, 232];
const wholeLine = [1, 0, 100, 0, 0, 64, 64, 128, 128, 191, 191, 255, 255];
const fineZone = [1, 0, 50, 3, 232, 0, 0, 3, 232];
const line = [1, 0, 100, 0, 0, 64, 64, 129, 128, 191, 191, 255, 255];
const softCurve = [1, 0, 100, 19, 18, 67, 66, 129, 128, 188, 189, 236, 237];
const fineTriggers = (key: number): number[] =>
  [1, 2].flatMap(() => trigger(key, [1, 0, 50, 3, 182, 0, 0, 3, 232]));
const fineSticks = (curve = line): number[] =>
  [1, 2].flatMap((side) => [1, 0, ...fineZone, ...curve, ...output(side)]);
const noKeys = [NO_KEY, NO_KEY, NO_KEY];
const fineMotion = (aim: number, tilt: number): number[] => [
  0,
  ...noKeys,
  YAW,
  ...wholeZone,
  ...wholeLine,
  ...yawOutput(aim),
  0,
  ...noKeys,
  YAW,
  ...fineZone,
  ...line,
  ...yawOutput(tilt),
];

const touchKeys = [...zeros(8), 2, 28, ...zeros(8), 9, 96];

const models = {
  V6: { ...profileResolverV6, resets: resetsV6, length: 680, hairTriggers: [506, 534], gyroAxis: 616 },
  Z9CE: {
    ...profileResolverZ9CE,
    resets: resetsZ9CE,
    length: 1935,
    hairTriggers: [1713, 1745],
    gyroAxis: 1837,
  },
  H5ProCE: {
    ...profileResolverH5ProCE,
    resets: resetsH5ProCE,
    length: 1070,
    hairTriggers: [868, 900],
    gyroAxis: 992,
  },
  W4_8K: {
    ...profileResolverW4_8K,
    resets: resetsW4_8K,
    length: 1408,
    hairTriggers: [1206, 1238],
    gyroAxis: 1330,
  },
};
type Model = keyof typeof models;

/** An image in which every setting is on and has a value. Only the gyro has no axis, so it does nothing. */
function usedImage({ length, hairTriggers, gyroAxis }: (typeof models)[Model]): number[] {
  const motors = { 32: 100, 33: 100, 34: 100, 35: 100 };
  const image = Object.assign(ones(length), motors, { [gyroAxis]: 0 });
  for (const at of hairTriggers) image[at] = 129;
  return image;
}

it.each<[Model, section: string, parts: Record<number, number[]>]>([
  ['V6', 'Triggers', { 494: coarseTriggers }],
  ['V6', 'Sticks', { 550: coarseSticks }],
  ['V6', 'Motion', { 614: coarseMotion }],
  ['Z9CE', 'Triggers', { 1697: fineTriggers(1) }],
  ['Z9CE', 'Sticks', { 48: [0], 1761: fineSticks() }],
  ['Z9CE', 'Motors', { 32: [75, 75, 0, 0] }],
  ['Z9CE', 'Motion', { 47: [0], 1833: fineMotion(2, 2) }],
  ['H5ProCE', 'Sticks', { 48: [0, 11, 11], 916: fineSticks() }],
  ['H5ProCE', 'Motion', { 988: fineMotion(2, 2) }],
  ['W4_8K', 'Sticks', { 48: [0, 11, 11], 1254: fineSticks() }],
  ['W4_8K', 'Motion', { 1326: fineMotion(1, 2) }],
])('on a %s, the reset of %s changes this section and nothing else', (model, section, parts) => {
  const { fromBytes, fromModel, resets, gyroAxis } = models[model];
  const reset = (image: number[]): number[] =>
    fromModel(resets[section]!(fromBytes(image) as Profile), image);
  const image = usedImage(models[model]);
  const expected = [...image];
  for (const [at, bytes] of Object.entries(parts)) expected.splice(Number(at), bytes.length, ...bytes);
  expect(reset(image)).toEqual(expected);
  expect(reset(expected.with(gyroAxis, 0))).toEqual(expected);
});

it.each<[Model, getDefault: () => Profile, motors: number[], functionKeys: number, rest: number[]]>([
  ['Z9CE', getDefaultProfileZ9CE, [75, 75, 0, 0], 9, [...fineSticks(), ...fineMotion(1, 2), ...touchKeys]],
  ['H5ProCE', getDefaultProfileH5ProCE, [75, 75, 75, 75], 4, [...fineSticks(softCurve), ...fineMotion(1, 2)]],
  ['W4_8K', getDefaultProfileW4_8K, [75, 75, 75, 75], 6, [...fineSticks(softCurve), ...fineMotion(1, 2)]],
])(
  'a %s stores a pasted default profile, except for its name and what no page shows',
  (model, getDefault, ...parts) => {
    const [motors, functionKeys, rest] = parts;
    const general = [...motors, ...zeros(10), 2, 0, 0, ...ones(15)];
    expect(models[model].fromModel({ ...getDefault() }, usedImage(models[model]))).toEqual([
      ...ones(32),
      ...general,
      ...zeros(16 * 7 + functionKeys * 169),
      ...fineTriggers(0),
      ...rest,
    ]);
  },
);

it('stores the gyro axis that is shown for a missing one, with any other change of the gyro', () => {
  const image = usedImage(models.V6);
  const changes = { Motion: { Aim: { activateBehavior: 3 } } };
  expect(profileResolverV6.fromModel(changes, image)).toEqual(
    Object.assign([...image], { 614: 3, 616: YAW }),
  );
});

const off = zeros(13);
const [L1, KB_A] = [5, 92];
const wheelMapping = { up: 'Up', under: 'Under', left: 'Left', right: 'Right', outline: 'L1' };
const key = { turbo: 3, mapKeys: ['L1', 'KB_A'], toggleOnPress: true };

it.each<[what: string, Model, edit: PlainObject | ((profile: Profile) => PlainObject), number, number[]]>([
  [
    'all general settings',
    'Z9CE',
    {
      BasicInfo: {
        motor: { leftMotor: 4, rightMotor: 3, ltMotor: 2, rtMotor: 1 },
        audio: { audioEnable: true, audioVolume: 5, audioMixer: 6, micMute: 7, micSensitivity: 8 },
        extend: {
          shiftEnable: true,
          shiftValue: 9,
          dpadDiagonalLockEnable: true,
          switchAbxyChange: true,
          reportRate: 5,
          motionControlPrecision: 1,
          stickResolution: 1,
        },
      },
    },
    32,
    [100, 75, 50, 25, 1, 5, 6, 7, 8, 1, 9, 1, 0, 1, 5, 1, 3],
  ],
  ['what a key does', 'V6', { KeyProfiles: { Camera: { key } } }, 169, [1, 3, 1, L1, KB_A, 0, 1]],
  [
    'what a trigger does',
    'W4_8K',
    { KeyProfiles: { R2: { key, hairTrigger: { enabled: true, mode: 2, beginRange: 20, endRange: 80 } } } },
    1222,
    [1, 3, ...zeros(9), 1, L1, KB_A, 0, 1, 130, 20, 80],
  ],
  [
    'a macro',
    'Z9CE',
    {
      KeyProfiles: {
        Ext7: {
          macro: {
            isPressToTrigger: true,
            cycleTime: 300,
            steps: [
              { key: 'L1', hold: 1, delay: 258 },
              { key: 'KB_A', hold: 772, delay: 5 },
            ],
          },
        },
      },
    },
    1528,
    [...zeros(7), 3, 1, 44, 2, L1, 0, 1, 1, 2, KB_A, 3, 4, 0, 5],
  ],
  [
    'the output of a stick',
    'W4_8K',
    {
      Sticks: {
        Right: {
          advanceMap: {
            reverseVertical: true,
            axisRatio: 11,
            mouseDpi: 12,
            outputType: 3,
            cross: 13,
            wheelMapping,
          },
        },
      },
    },
    1314,
    [1, 0, 1, 11, 12, 3, 13, 1, 2, 3, 4, L1],
  ],
  [
    'sticks that are reset, and were off',
    'Z9CE',
    (profile) => resetsZ9CE.Sticks!(profile),
    1761,
    [1, 2].flatMap((side) => [1, 0, ...fineZone, ...off, ...output(side)]),
  ],
  [
    'a gyro as it was shown, with any change',
    'H5ProCE',
    { Motion: { Aim: { activateBehavior: 3 } } },
    988,
    [3, ...zeros(3), YAW, ...fineZone, ...off, ...yawOutput(0)],
  ],
  [
    'the dead zone that a curve is drawn in',
    'V6',
    { KeyProfiles: { L2: { curve: { type: 3 } } } },
    494,
    [0, 0, 1, 5, 100, 0, 100, ...zeros(8), 1, 3, 100, 0, 0, 54, 64, 121, 128, 188, 191, 255, 255],
  ],
])('stores and switches on %s', (_, model, edit, at, bytes) => {
  const { fromBytes, fromModel, length } = models[model];
  const image = zeros(length);
  const expected = [...image];
  expected.splice(at, bytes.length, ...bytes);
  const changes = typeof edit === 'function' ? edit(fromBytes(image) as Profile) : edit;
  expect(fromModel(changes, image)).toEqual(expected);
});
