import type { ResponseScale } from '#common/models.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { AdvanceMap, Deadzone, KeyProfile, Profile } from '#common/records/profile.ts';

/** Returns a dead zone in the unit of the model. `begin` and `end` are in per cent of the travel. */
export const deadzone = (
  begin: number,
  end: number,
  stepsPerPercent: ResponseScale['stepsPerPercent'],
): Deadzone => ({
  beginDeadzone: begin * stepsPerPercent,
  endDeadzone: end * stepsPerPercent,
  // The output covers its whole range.
  beginAntiDeadzone: 0,
  endAntiDeadzone: 100 * stepsPerPercent,
});

/** The default output of a stick or gyro. `hasYaw` adds two settings that only the gyro of some models has. */
export const defaultAdvanceMap = (outputType: number, hasYaw = false): AdvanceMap => ({
  outputType,
  reverseHorizontal: false,
  reverseVertical: false,
  cross: 0,
  axisRatio: 50,
  mouseDpi: 50,
  wheelMapping: { outline: '', up: '', under: '', left: '', right: '' },
  ...(hasYaw && { reverseHorizontal_Yaw: false, stickSensitivity: 50 }),
});

/** The changes that give a key its own function again, and delete its macro. */
const resetKey = ({ macro }: KeyProfile): PlainObject => ({
  key: { keyName: '', keyType: 'Self', turbo: 0, mapKeys: [], toggleOnPress: false },
  ...(macro && { macro: { cycle: false, cycleTime: 0, isPressToTrigger: false, steps: [] } }),
});

export function resetMapping({ KeyProfiles }: Profile): PlainObject {
  const changesByKey = Object.entries(KeyProfiles).map(([name, keyProfile]) => [name, resetKey(keyProfile)]);
  return { KeyProfiles: Object.fromEntries(changesByKey) };
}
