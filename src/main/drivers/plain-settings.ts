import type { ResponseScale } from '#common/models.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { AdvanceMap, Deadzone, KeyProfile, Profile } from '#common/records/profile.ts';

/** In per cent of the way; the output is not narrowed. */
export const deadzone = (begin: number, end: number, steps: ResponseScale['deadzoneSteps']): Deadzone => ({
  beginDeadzone: begin * steps,
  endDeadzone: end * steps,
  beginAntiDeadzone: 0,
  endAntiDeadzone: 100 * steps,
});

/** Acts as `outputType` and nothing else. */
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

const keyReset = ({ macro }: KeyProfile): PlainRecord => ({
  key: { keyName: '', keyType: 'Self', turbo: 0, mapKeys: [], toggleOnPress: false },
  ...(macro && { macro: { cycle: false, cycleTime: 0, isPressToTrigger: false, steps: [] } }),
});

/** No key is mapped, and no macro is left. */
export const resetMapping = ({ KeyProfiles }: Profile): PlainRecord => ({
  KeyProfiles: Object.fromEntries(
    Object.entries(KeyProfiles).map(([name, entry]) => [name, keyReset(entry)]),
  ),
});
