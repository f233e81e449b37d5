import { describeMapping } from '#common/key-mapping.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { Macro } from '#common/records/profile.ts';
import type { Random } from './random.ts';

/** Something that a player can set: its path in a profile, and how to make a value for it. */
export interface Setting {
  readonly path: readonly string[];
  /** True for an object that is only replaced as a whole. */
  readonly isWhole: boolean;
  makeValue(random: Random): unknown;
}

/** Makes a random value for the setting or key of this name. */
type ValueMaker = (random: Random, name: string) => unknown;

const KEYS = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera L2 R2'.split(' ');
/** What keys can be mapped to, by kind. Only some controllers can map a key to targets of several kinds. */
const TARGETS = [['KB_A', 'KB_F5', 'KB_LCTRL'], ['MS_LEFT_CLICK'], ['L1', 'R2', 'TRI']];
const OUTPUTS = ['Sticks.Left', 'Sticks.Right', 'Motion.Aim', 'Motion.Tilt'];

/** Returns a function that picks targets, always of the same kind. */
function targetPicker(random: Random): () => string {
  const kind = random.pick(TARGETS);
  return () => random.pick(kind);
}

const keyMapping: ValueMaker = (random, keyName) => ({
  turbo: random.below(30),
  toggleOnPress: random.boolean(),
  ...describeMapping([...new Set(random.listOf(3, targetPicker(random)))], undefined, keyName),
});

/** A mapping of a key that can have a macro. A new mapping deletes the macro. */
const mappingWithoutMacro: ValueMaker = (random, keyName) => ({
  key: keyMapping(random, keyName),
  macro: { steps: [] },
});

const randomMacro = (random: Random): Macro => ({
  isPressToTrigger: random.boolean(),
  cycle: random.boolean(),
  cycleTime: random.below(1000),
  steps: random.listOf(30, () => ({
    key: targetPicker(random)(),
    hold: random.below(3000),
    delay: random.below(3000),
  })),
});

/** A key that plays a new macro. */
const mappingToMacro: ValueMaker = (random, keyName) => {
  const macro = randomMacro(random);
  const key = { turbo: 0, toggleOnPress: false, ...describeMapping([], macro, keyName) };
  return { key, macro };
};

const hairTrigger = (random: Random): unknown => {
  const [beginRange, mode] = [1 + random.below(50), random.below(3)];
  return { enabled: mode > 0, mode, beginRange, endRange: beginRange + 40 };
};

/** Makes a setting for each name, which takes the place of the star in the path. */
const settingsAt = (
  names: readonly string[],
  path: string,
  makeValue: ValueMaker,
  isWhole = false,
): Setting[] =>
  names.map((name) => ({
    path: path.replace('*', name).split('.'),
    makeValue: (random) => makeValue(random, name),
    isWhole,
  }));

/** Makes numbers from 0 to `most`, in steps. */
const upTo =
  (most: number, step = 1): ValueMaker =>
  (random) =>
    step * random.below(most / step + 1);
const onOrOff: ValueMaker = (random) => random.boolean();
const colour: ValueMaker = (random) => ({ h: random.below(360), s: random.below(101), v: random.below(101) });

/** The settings that all controllers are tried with. */
export const settings: readonly Setting[] = [
  ...settingsAt(['leftMotor', 'rightMotor', 'ltMotor', 'rtMotor'], 'BasicInfo.motor.*', upTo(4)),
  ...settingsAt(['shiftEnable', 'dpadDiagonalLockEnable'], 'BasicInfo.extend.*', onOrOff),
  ...settingsAt(KEYS, 'KeyProfiles.*.key', keyMapping),
  ...settingsAt(['FL1', 'FR1'], 'KeyProfiles.*', mappingWithoutMacro),
  ...settingsAt(['FL1', 'FR1'], 'KeyProfiles.*.macro', randomMacro, true),
  ...settingsAt(['FL1', 'FR1', 'T1', 'C2'], 'KeyProfiles.*', mappingToMacro),
  ...settingsAt(['L2', 'R2'], 'KeyProfiles.*.hairTrigger', hairTrigger, true),
  ...settingsAt(OUTPUTS, '*.advanceMap.axisRatio', upTo(100)),
  ...settingsAt(OUTPUTS, '*.advanceMap.reverseVertical', onOrOff),
  ...settingsAt(['dpadDiagonalLockEnable', 'swapDPad2LS'], 'DPad.*', onOrOff),
  ...settingsAt(['reportRate'], 'GlobalSetting.*', (random) => random.pick([250, 500, 1000])),
  ...settingsAt(['sleepTime'], 'GamepadInfo.*', upTo(60)),
  ...settingsAt(['smartStartStop'], 'GamepadInfo.*', onOrOff),
  ...settingsAt(['brightness', 'speed'], 'Light.light.*', upTo(100, 25)),
  ...settingsAt(['home', 'panel'], 'Light.color.*', colour),
  ...settingsAt(['themeColor'], 'Screen.*', colour),
  ...settingsAt(['brightness'], 'Screen.*', upTo(100)),
  ...settingsAt(['ProfileName'], '*', (random) => `Name ${random.below(1000)}`),
];

const RESPONSES = [...OUTPUTS, 'KeyProfiles.L2', 'KeyProfiles.R2'];
/**
 * Settings that are tried only with controllers that have records. What an image stores for these also depends on the
 * earlier edits.
 */
export const responses: readonly Setting[] = [
  ...settingsAt(RESPONSES, '*.deadzone.beginDeadzone', upTo(50, 5)),
  ...settingsAt(RESPONSES, '*.curve.curvature', upTo(100)),
];

/** A profile that contains nothing but this value. */
export const profileWith = ([name = '', ...rest]: readonly string[], value: unknown): PlainObject => ({
  [name]: rest.length ? profileWith(rest, value) : value,
});
