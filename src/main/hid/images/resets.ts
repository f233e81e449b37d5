import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { deadzone, plainOutput, resetMapping } from '../../drivers/plain-settings.ts';
import type { Resets } from '../../drivers/profile-storage.ts';
import { straightCurve } from './curves.ts';
import type { StickRules } from './stick-fields.ts';

export type ImageResets = Resets<Profile>;

interface ResetRules {
  /** Smaller movements count as none, in per cent of the travel. */
  beginDeadzone: Readonly<Record<'stick' | 'Aim' | 'Tilt', number>>;
  /** The stick that the gyro acts as: 1 is left, 2 is right. */
  gyroOutput: Readonly<Record<'Aim' | 'Tilt', 1 | 2>>;
  /** Further values to set, by section. */
  further: Readonly<Record<string, PlainRecord>>;
}

export const fullMotors: PlainRecord = {
  BasicInfo: { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 3, rtMotor: 3 } },
};

/** What all families except that of the V6 have in common. */
export const fineResets = {
  beginDeadzone: { stick: 5, Aim: 0, Tilt: 5 },
  further: {
    Mapping: { BasicInfo: { extend: { shiftEnable: false, shiftValue: 0, dpadDiagonalLockEnable: false } } },
    Sticks: { BasicInfo: { extend: { stickResolution: 4 } } },
  },
};

/**
 * The resets of the sections that all families have. Each one returns the changes that set its section to the defaults.
 */
function sectionResets(rules: StickRules, { beginDeadzone, gyroOutput }: ResetRules): ImageResets {
  /** A straight curve in a dead zone whose limits are in per cent of the travel. */
  const straightResponse = (begin: number, end = 100, curvePoints = rules.curvePoints) => {
    const zone = deadzone(begin, end, rules.deadzoneSteps);
    return { deadzone: zone, curve: straightCurve(zone, { ...rules, curvePoints }) };
  };
  const trigger = () => ({
    ...straightResponse(5, 95, 3),
    hairTrigger: { enabled: false, mode: 1, beginRange: 1, endRange: 100 },
  });
  const stick = (outputType: number) => ({
    ...straightResponse(beginDeadzone.stick),
    rawEnabled: false,
    advanceMap: { ...plainOutput(outputType), ...(rules.antiJitterAt && { antiJitter: 0 }) },
  });
  const gyro = (mode: 'Aim' | 'Tilt') => ({
    ...straightResponse(beginDeadzone[mode]),
    activateBehavior: 0,
    orientation: 0,
    activeAxis: 0,
    triggerKey: rules.triggerKeys === 1 ? 'NC' : [],
    advanceMap: plainOutput(gyroOutput[mode], rules.gyroYaw),
  });
  return {
    Mapping: resetMapping,
    Sticks: () => ({ Sticks: { Left: stick(1), Right: stick(2) } }),
    Motion: () => ({ Motion: { Aim: gyro('Aim'), Tilt: gyro('Tilt') } }),
    Triggers: () => ({ KeyProfiles: { L2: trigger(), R2: trigger() } }),
  };
}

/** The resets of a family, by section: those that all families have, with the further values of this one. */
export function profileResets(stickRules: StickRules, rules: ResetRules): ImageResets {
  const commonResets = sectionResets(stickRules, rules);
  const resets: Record<string, ImageResets[string]> = {};
  for (const section of Object.keys({ ...commonResets, ...rules.further }))
    resets[section] = (profile) => {
      const changes = commonResets[section]?.(profile) ?? {};
      return deepAssign(changes, rules.further[section]);
    };
  return resets;
}
