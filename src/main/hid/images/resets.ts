import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { deadzone, plainOutput, resetMapping } from '../../drivers/plain-settings.ts';
import type { Resets } from '../../drivers/profile-storage.ts';
import { straightCurve } from './curves.ts';
import type { StickRules } from './stick-packets.ts';

export type ImageResets = Resets<Profile>;

interface ResetRules {
  /** Up to where, in per cent, a movement counts as none. */
  rest: Readonly<Record<'stick' | 'Aim' | 'Tilt', number>>;
  /** The stick that the gyro acts as: 1 is the left one, 2 the right one. */
  gyroOutput: Readonly<Record<'Aim' | 'Tilt', 1 | 2>>;
  /** What else the sections set. */
  further: Readonly<Record<string, PlainRecord>>;
}

export const fullMotors: PlainRecord = {
  BasicInfo: { motor: { leftMotor: 3, rightMotor: 3, ltMotor: 3, rtMotor: 3 } },
};

/** Of all but the V6. */
export const fineResets = {
  rest: { stick: 5, Aim: 0, Tilt: 5 },
  further: {
    Mapping: { BasicInfo: { extend: { shiftEnable: false, shiftValue: 0, dpadDiagonalLockEnable: false } } },
    Sticks: { BasicInfo: { extend: { stickResolution: 4 } } },
  },
};

function sectionResets(rules: StickRules, { rest, gyroOutput }: ResetRules): ImageResets {
  const response = (begin: number, end = 100, curvePoints = rules.curvePoints) => {
    const zone = deadzone(begin, end, rules.deadzoneSteps);
    return { deadzone: zone, curve: straightCurve(zone, { ...rules, curvePoints }) };
  };
  const trigger = () => ({
    ...response(5, 95, 3),
    hairTrigger: { enabled: false, mode: 1, beginRange: 1, endRange: 100 },
  });
  const stick = (outputType: number) => ({
    ...response(rest.stick),
    rawEnabled: false,
    advanceMap: { ...plainOutput(outputType), ...(rules.antiJitterAt && { antiJitter: 0 }) },
  });
  const gyro = (mode: 'Aim' | 'Tilt') => ({
    ...response(rest[mode]),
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

export function profileResets(stickRules: StickRules, rules: ResetRules): ImageResets {
  const sections = sectionResets(stickRules, rules);
  const names = Object.keys({ ...sections, ...rules.further });
  return Object.fromEntries(
    names.map((name) => [
      name,
      (profile: Profile) => deepAssign(sections[name]?.(profile) ?? {}, rules.further[name]),
    ]),
  );
}
