import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { AdvanceMap, Curve, Profile } from '#common/records/profile.ts';
import { deadzone, defaultAdvanceMap, resetMapping } from '../drivers/plain-settings.ts';
import type { Resets } from '../drivers/profile-storage.ts';

/** Returns a straight curve. `values` has the position of each point, in percent of the travel. */
const straightLine = (...values: number[]): Curve => ({
  type: 0,
  curvature: 100,
  points: values.map((value) => ({ x: value, y: value })),
});
export const threePointLine = straightLine(30, 50, 70);
export const fivePointLine = straightLine(10, 32, 55, 77, 100);

/** The default settings of a trigger. `beginRange` and `endRange` are the range of its hair trigger, in percent. */
export const defaultTrigger = (beginRange: number, endRange: number) => ({
  deadzone: deadzone(5, 95, 1),
  hairTrigger: { enabled: false, mode: 0, beginRange, endRange },
  curve: threePointLine,
});

/** The default settings of a stick. `outputType` is 1 for the left stick, and 2 for the right one. */
const defaultStick = (curve: Curve, outputType: number, output: Partial<AdvanceMap>) => ({
  rawEnabled: false,
  deadzone: deadzone(5, 100, 1),
  curve,
  advanceMap: { ...defaultAdvanceMap(outputType), ...output },
});
/** The default settings of both sticks. `output` has the values of `advanceMap` that differ from model to model. */
export const defaultSticks = (curve: Curve, output: Partial<AdvanceMap> = { cross: 40, mouseDpi: 0 }) => ({
  Left: defaultStick(curve, 1, output),
  Right: defaultStick(curve, 2, output),
});

/** The gyro is off by default. When the player turns it on, it reacts to yaw. */
export const inactiveGyro = { activateBehavior: 0, orientation: 0 };

/** The strengths of the motors in the grips and triggers, from 0 to 4. */
export const BasicInfo = { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 0, rtMotor: 0 } };

/**
 * Gives every key its own function again. The keys are mapped to themselves explicitly, as a key that was mapped to
 * nothing can look like one that was never mapped.
 */
function resetKeys(profile: Profile): PlainObject {
  const ownKeys = Object.keys(profile.KeyProfiles).map((name) => [name, { key: { mapKeys: [name] } }]);
  return deepAssign(resetMapping(profile), { KeyProfiles: Object.fromEntries(ownKeys) });
}

/**
 * Returns the resets of a model with these default settings. `Mapping` and `Triggers` are no sections, but parts of the
 * section `KeyProfiles` that the player can reset separately.
 */
export function resetsTo({
  Triggers,
  ...sections
}: { Triggers: PlainObject } & PlainObject): Resets<Profile> {
  const sectionResets = Object.entries(sections).map(([name, defaultValue]) => {
    const resetSection = () => ({ [name]: defaultValue });
    return [name, resetSection] as const;
  });
  return {
    Mapping: resetKeys,
    Triggers: () => ({ KeyProfiles: Triggers }),
    ...Object.fromEntries(sectionResets),
  };
}
