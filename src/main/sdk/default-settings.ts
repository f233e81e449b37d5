import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { AdvanceMap, Curve, Profile } from '#common/records/profile.ts';
import { deadzone, plainOutput, resetMapping } from '../drivers/plain-settings.ts';
import type { Resets } from '../drivers/profile-storage.ts';

/** Through these points of the straight line. */
export const line = (...places: number[]): Curve => ({
  type: 0,
  curvature: 100,
  points: places.map((place) => ({ x: place, y: place })),
});
export const threePoints = line(30, 50, 70);
export const fivePoints = line(10, 32, 55, 77, 100);

export const trigger = (beginRange: number, endRange: number) => ({
  deadzone: deadzone(5, 95, 1),
  hairTrigger: { enabled: false, mode: 0, beginRange, endRange },
  curve: threePoints,
});

/** Acts as itself: 1 is the left stick, 2 the right one. */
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

/** Each key is to act as itself. One that does nothing can read like one that nobody has mapped, and is set back, too. */
function resetToItself(profile: Profile): PlainRecord {
  const own = Object.keys(profile.KeyProfiles).map((name) => [name, { key: { mapKeys: [name] } }]);
  return deepAssign(resetMapping(profile), { KeyProfiles: Object.fromEntries(own) });
}

/** Each section becomes these settings. Triggers and mappings are kept together, but reset apart. */
export const resetsTo = ({ Triggers, ...settings }: PlainRecord): Resets<Profile> => ({
  Mapping: resetToItself,
  Triggers: () => ({ KeyProfiles: Triggers }),
  ...Object.fromEntries(Object.keys(settings).map((name) => [name, () => ({ [name]: settings[name] })])),
});
