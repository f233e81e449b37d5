import type { ResponseScale } from '#common/models.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { AdvanceMap, Deadzone, KeyProfile, Profile } from '#common/records/profile.ts';

/**
 * A deadzone in per cent of a stick's or trigger's travel. `steps` is the number of steps in one per cent. The output
 * keeps its full range.
 */
export const deadzone = (begin: number, end: number, steps: ResponseScale['deadzoneSteps']): Deadzone => ({
  beginDeadzone: begin * steps,
  endDeadzone: end * steps,
  beginAntiDeadzone: 0,
  endAntiDeadzone: 100 * steps,
});

/** Settings that make a stick or motion sensor act as `outputType`, and change nothing else. */
export const plainOutput = (outputType: number, yaw = false): AdvanceMap => ({
  outputType,
  reverseHorizontal: false,
  reverseVertical: false,
  cross: 0,
  axisRatio: 50,
  mouseDpi: 50,
  wheelMapping: { outline: '', up: '', under: '', left: '', right: '' },
  ...(yaw && { reverseHorizontal_Yaw: false, stickSensitivity: 50 }),
});

const resetKey = ({ macro }: KeyProfile): PlainRecord => ({
  key: { keyName: '', keyType: 'Self', turbo: 0, mapKeys: [], toggleOnPress: false },
  ...(macro && { macro: { cycle: false, cycleTime: 0, isPressToTrigger: false, steps: [] } }),
});

/** The changes that remove all mappings and macros from a profile. */
export const resetMapping = ({ KeyProfiles }: Profile): PlainRecord => ({
  KeyProfiles: Object.fromEntries(
    Object.entries(KeyProfiles).map(([name, keyProfile]) => [name, resetKey(keyProfile)]),
  ),
});
