import type { PlainRecord } from '#common/plain-data.ts';
import type { Random } from './random.ts';

/** Something that a player can set: its way through a profile, and a value for it. */
interface Setting {
  readonly way: readonly string[];
  /** Kept or replaced as one, with all its members. */
  readonly isWhole: boolean;
  value(random: Random): unknown;
}

const KEYS = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera FL1 FR1 L2 R2'.split(' ');
const TARGETS = ['KB_A', 'KB_F5', 'MS_LEFT_CLICK', 'L1', 'R2', 'TRI'];
const OUTPUTS = ['Sticks.Left', 'Sticks.Right', 'Motion.Aim', 'Motion.Tilt'];

const key = (random: Random): unknown => ({
  turbo: random.below(100),
  toggleOnPress: random.isHeads(),
  mapKeys: random.listOf(3, () => random.of(TARGETS)),
});

const macro = (random: Random): unknown => ({
  isPressToTrigger: random.isHeads(),
  cycle: random.isHeads(),
  cycleTime: random.below(1000),
  steps: random.listOf(30, () => ({
    key: random.of(TARGETS),
    hold: random.below(3000),
    delay: random.below(3000),
  })),
});

const hairTrigger = (random: Random): unknown => {
  const beginRange = 1 + random.below(50);
  return { enabled: random.isHeads(), mode: 1 + random.below(2), beginRange, endRange: beginRange + 40 };
};

/** A place for each name, which stands in the way where the star is. */
const settingsAt = (
  names: readonly string[],
  way: string,
  value: Setting['value'],
  isWhole = false,
): Setting[] => names.map((name) => ({ way: way.replace('*', name).split('.'), value, isWhole }));

export const settings: readonly Setting[] = [
  ...settingsAt(['leftMotor', 'rightMotor', 'ltMotor', 'rtMotor'], 'BasicInfo.motor.*', (random) =>
    random.below(5),
  ),
  ...settingsAt(['shiftEnable', 'dpadDiagonalLockEnable'], 'BasicInfo.extend.*', (random) =>
    random.isHeads(),
  ),
  ...settingsAt(KEYS, 'KeyProfiles.*.key', key),
  ...settingsAt(['FL1', 'FR1'], 'KeyProfiles.*.macro', macro, true),
  ...settingsAt(['L2', 'R2'], 'KeyProfiles.*.hairTrigger', hairTrigger, true),
  ...settingsAt(OUTPUTS, '*.advanceMap.axisRatio', (random) => random.below(101)),
  ...settingsAt(OUTPUTS, '*.advanceMap.reverseVertical', (random) => random.isHeads()),
  ...settingsAt(['ProfileName'], '*', (random) => `Name ${random.below(1000)}`),
];

/** A profile with nothing but this value. */
export const placed = ([name = '', ...rest]: readonly string[], value: unknown): PlainRecord => ({
  [name]: rest.length ? placed(rest, value) : value,
});
