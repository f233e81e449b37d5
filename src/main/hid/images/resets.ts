import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { deadzone, defaultAdvanceMap, resetMapping } from '../../drivers/plain-settings.ts';
import type { Resets } from '../../drivers/profile-storage.ts';
import { straightCurve } from './curves.ts';
import { NO_KEY, type StickRules } from './stick-fields.ts';

export type ImageResets = Resets<Profile>;

type GyroMode = 'Aim' | 'Tilt';

interface ResetRules {
  /** The lower limits of the dead zones, in per cent of the travel. Smaller movements are ignored. */
  beginDeadzone: Readonly<Record<'stick' | GyroMode, number>>;
  /** The stick that the gyro controls: 1 is the left one, 2 the right one. */
  gyroOutput: Readonly<Record<GyroMode, 1 | 2>>;
  /** Settings that only this family resets, by the name of the section whose reset includes them. */
  furtherChanges: Readonly<Record<string, PlainObject>>;
}

interface StraightResponse {
  /** The limits of the dead zone, in per cent of the travel. */
  begin: number;
  end?: number;
  points?: StickRules['curvePointCount'];
}

/** Sets all motors to level 3. The highest level is 4. */
export const allMotorsStrong: PlainObject = {
  BasicInfo: { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 3, rtMotor: 3 } },
};

/** What a reset sets in all families except that of the V6. */
export const resetsOfNewerModels = {
  beginDeadzone: { stick: 5, Aim: 0, Tilt: 5 },
  furtherChanges: {
    Mapping: { BasicInfo: { extend: { shiftEnable: false, shiftValue: 0, dpadDiagonalLockEnable: false } } },
    Sticks: { BasicInfo: { extend: { stickResolution: 4 } } },
  },
};

/** Values of the gyro's settings `activateBehavior` and `orientation`. */
const [NEVER_ACTIVE, MOVED_BY_YAW] = [0, 0];

/** Returns the resets that all families have, with the values of this family. */
function createCommonResets(stickRules: StickRules, { beginDeadzone, gyroOutput }: ResetRules): ImageResets {
  const { stepsPerPercent, curvePointCount, antiJitterAt, maxTriggerKeys, hasGyroExtras } = stickRules;
  /** A dead zone with a straight curve in it. */
  const straightResponse = ({ begin, end = 100, points = curvePointCount }: StraightResponse) => {
    const zone = deadzone(begin, end, stepsPerPercent);
    return { deadzone: zone, curve: straightCurve(zone, { stepsPerPercent, curvePointCount: points }) };
  };
  /** The settings of a trigger after a reset. Its curve has three points in all families. */
  const trigger = () => ({
    ...straightResponse({ begin: 5, end: 95, points: 3 }),
    hairTrigger: { enabled: false, mode: 1, beginRange: 1, endRange: 100 },
  });
  /** The settings of a stick after a reset. In games, output type 1 is the left stick, and 2 the right one. */
  const stick = (outputType: 1 | 2) => ({
    ...straightResponse({ begin: beginDeadzone.stick }),
    rawEnabled: false,
    advanceMap: { ...defaultAdvanceMap(outputType), ...(antiJitterAt && { antiJitter: 0 }) },
  });
  /** No key activates the gyro. Families with a single key for this have its name, and the others a list of names. */
  const noTriggerKey = () => (maxTriggerKeys === 1 ? NO_KEY : []);
  /** The settings of the gyro after a reset. */
  const gyro = (mode: GyroMode) => ({
    ...straightResponse({ begin: beginDeadzone[mode] }),
    activateBehavior: NEVER_ACTIVE,
    triggerKey: noTriggerKey(),
    orientation: MOVED_BY_YAW,
    // Only copied profiles need this value. The controller gets the orientation, which is in the same byte.
    activeAxis: 0,
    advanceMap: defaultAdvanceMap(gyroOutput[mode], hasGyroExtras),
  });
  return {
    Mapping: resetMapping,
    Sticks: () => ({ Sticks: { Left: stick(1), Right: stick(2) } }),
    Motion: () => ({ Motion: { Aim: gyro('Aim'), Tilt: gyro('Tilt') } }),
    Triggers: () => ({ KeyProfiles: { L2: trigger(), R2: trigger() } }),
  };
}

/**
 * Returns the resets of a family, by section. Each sets what all families reset there, and then the family's
 * `furtherChanges`.
 */
export function createResets(stickRules: StickRules, rules: ResetRules): ImageResets {
  const { furtherChanges } = rules;
  const commonResets = createCommonResets(stickRules, rules);
  const resetOf =
    (section: string): ImageResets[string] =>
    (profile) => {
      // Each call of a common reset returns a new object, so `deepAssign` can change it.
      const commonChanges = commonResets[section]?.(profile) ?? {};
      return deepAssign(commonChanges, furtherChanges[section]);
    };
  const sections = Object.keys({ ...commonResets, ...furtherChanges });
  return Object.fromEntries(sections.map((section) => [section, resetOf(section)]));
}
