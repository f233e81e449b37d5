import { describeMapping } from '#common/key-mapping.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { Macro } from '#common/records/profile.ts';
import type { Random } from './random.ts';

/** Something that a player can set: its way through a profile, and a value for it. */
export interface Setting {
  readonly way: readonly string[];
  /** Kept or replaced as one, with all its members. */
  readonly isWhole: boolean;
  value(random: Random): unknown;
}

type ValueFor = (random: Random, name: string) => unknown;

const KEYS = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera L2 R2'.split(' ');
/** Only some controllers can mix them. */
const TARGETS = [['KB_A', 'KB_F5', 'KB_LCTRL'], ['MS_LEFT_CLICK'], ['L1', 'R2', 'TRI']];
const OUTPUTS = ['Sticks.Left', 'Sticks.Right', 'Motion.Aim', 'Motion.Tilt'];

/** Always gives keys of the same kind. */
function pickerOf(random: Random): () => string {
  const kind = random.of(TARGETS);
  return () => random.of(kind);
}

const key: ValueFor = (random, own) => ({
  turbo: random.below(30),
  toggleOnPress: random.isHeads(),
  ...describeMapping([...new Set(random.listOf(3, pickerOf(random)))], undefined, own),
});

/** New targets end a macro. */
const picked: ValueFor = (random, own) => ({ key: key(random, own), macro: { steps: [] } });

const macro = (random: Random): Macro => ({
  isPressToTrigger: random.isHeads(),
  cycle: random.isHeads(),
  cycleTime: random.below(1000),
  steps: random.listOf(30, () => ({
    key: pickerOf(random)(),
    hold: random.below(3000),
    delay: random.below(3000),
  })),
});

const playing: ValueFor = (random, own) => {
  const played = macro(random);
  const key = { turbo: 0, toggleOnPress: false, ...describeMapping([], played, own) };
  return { key, macro: played };
};

const hairTrigger = (random: Random): unknown => {
  const [beginRange, mode] = [1 + random.below(50), random.below(3)];
  return { enabled: mode > 0, mode, beginRange, endRange: beginRange + 40 };
};

/** A place for each name, which stands in the way where the star is. */
const settingsAt = (names: readonly string[], way: string, valueFor: ValueFor, isWhole = false): Setting[] =>
  names.map((name) => ({
    way: way.replace('*', name).split('.'),
    value: (random) => valueFor(random, name),
    isWhole,
  }));

const upTo =
  (most: number, step = 1): ValueFor =>
  (random) =>
    step * random.below(most / step + 1);
const either: ValueFor = (random) => random.isHeads();
const shade: ValueFor = (random) => ({ h: random.below(360), s: random.below(101), v: random.below(101) });

export const settings: readonly Setting[] = [
  ...settingsAt(['leftMotor', 'rightMotor', 'ltMotor', 'rtMotor'], 'BasicInfo.motor.*', upTo(4)),
  ...settingsAt(['shiftEnable', 'dpadDiagonalLockEnable'], 'BasicInfo.extend.*', either),
  ...settingsAt(KEYS, 'KeyProfiles.*.key', key),
  ...settingsAt(['FL1', 'FR1'], 'KeyProfiles.*', picked),
  ...settingsAt(['FL1', 'FR1'], 'KeyProfiles.*.macro', macro, true),
  ...settingsAt(['FL1', 'FR1', 'T1', 'C2'], 'KeyProfiles.*', playing),
  ...settingsAt(['L2', 'R2'], 'KeyProfiles.*.hairTrigger', hairTrigger, true),
  ...settingsAt(OUTPUTS, '*.advanceMap.axisRatio', upTo(100)),
  ...settingsAt(OUTPUTS, '*.advanceMap.reverseVertical', either),
  ...settingsAt(['dpadDiagonalLockEnable', 'swapDPad2LS'], 'DPad.*', either),
  ...settingsAt(['reportRate'], 'GlobalSetting.*', (random) => random.of([250, 500, 1000])),
  ...settingsAt(['sleepTime'], 'GamepadInfo.*', upTo(60)),
  ...settingsAt(['smartStartStop'], 'GamepadInfo.*', either),
  ...settingsAt(['brightness', 'speed'], 'Light.light.*', upTo(100, 25)),
  ...settingsAt(['home', 'panel'], 'Light.color.*', shade),
  ...settingsAt(['themeColor'], 'Screen.*', shade),
  ...settingsAt(['brightness'], 'Screen.*', upTo(100)),
  ...settingsAt(['ProfileName'], '*', (random) => `Name ${random.below(1000)}`),
];

const RESPONSES = [...OUTPUTS, 'KeyProfiles.L2', 'KeyProfiles.R2'];
/** In an image, these are also stored as they came to be. */
export const responses: readonly Setting[] = [
  ...settingsAt(RESPONSES, '*.deadzone.beginDeadzone', upTo(50, 5)),
  ...settingsAt(RESPONSES, '*.curve.curvature', upTo(100)),
];

/** A profile with nothing but this value. */
export const placed = ([name = '', ...rest]: readonly string[], value: unknown): PlainRecord => ({
  [name]: rest.length ? placed(rest, value) : value,
});
