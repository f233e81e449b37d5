import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { AdvanceMap, Curve, Profile } from '#common/records/profile.ts';
import { deadzone, plainOutput, resetMapping } from '../drivers/plain-settings.ts';
import type { Resets } from '../drivers/profile-storage.ts';

/** A curve whose output equals its input, with points at these values in percent. */
export const straightLine = (...values: number[]): Curve => ({
  type: 0,
  curvature: 100,
  points: values.map((value) => ({ x: value, y: value })),
});
export const threePoints = straightLine(30, 50, 70);
export const fivePoints = straightLine(10, 32, 55, 77, 100);

export const trigger = (beginRange: number, endRange: number) => ({
  deadzone: deadzone(5, 95, 1),
  hairTrigger: { enabled: false, mode: 0, beginRange, endRange },
  curve: threePoints,
});

/** The output type is 1 for the left stick, and 2 for the right one. */
const stick = (curve: Curve, outputType: number, output: Partial<AdvanceMap>) => ({
  rawEnabled: false,
  deadzone: deadzone(5, 100, 1),
  curve,
  advanceMap: { ...plainOutput(outputType), ...output },
});
export const sticks = (curve: Curve, output: Partial<AdvanceMap> = { cross: 40, mouseDpi: 0 }) => ({
  Left: stick(curve, 1, output),
  Right: stick(curve, 2, output),
});

export const BasicInfo = { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 0, rtMotor: 0 } };

/**
 * Resets each key to its own function. All keys are written: one that was mapped to nothing can look like one that
 * was never mapped.
 */
function resetKeys(profile: Profile): PlainRecord {
  const ownKeys = Object.keys(profile.KeyProfiles).map((name) => [name, { key: { mapKeys: [name] } }]);
  return deepAssign(resetMapping(profile), { KeyProfiles: Object.fromEntries(ownKeys) });
}

/**
 * Resets that replace each section by its settings here. Triggers and mappings have resets of their own, although
 * both are kept in the section `KeyProfiles`.
 */
export const resetsTo = ({ Triggers, ...settings }: PlainRecord): Resets<Profile> => ({
  Mapping: resetKeys,
  Triggers: () => ({ KeyProfiles: Triggers }),
  ...Object.fromEntries(Object.keys(settings).map((name) => [name, () => ({ [name]: settings[name] })])),
});
