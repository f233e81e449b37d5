import type { Side } from '#common/records/profile.ts';
import { keyProfiles } from '../key-profiles.ts';
import { keyCodes } from '../records/key-codes.ts';
import { gradedTurbo, keyMapping, type KeyRules } from '../records/keys.ts';
import { manyLights } from '../records/lights.ts';
import { singleMotion } from '../records/motion.ts';
import { basicInfo } from '../records/settings.ts';
import { mappedStick } from '../records/sticks.ts';
import { wheelKeys, type WheelKeys } from '../records/wheel.ts';
import { combinedPart, sharedRecords, storedRecord } from '../stored-records.ts';
import { dPad } from './d-pad.ts';
import type { Library } from './functions.ts';

const codes = keyCodes.build1;
const stickCodes = { Left: 0, Right: 1 };
/** The codes of the lights: the ABXY keys in both layouts, the home button, and the panel. */
const LIGHTS = [5, 6, 0, 4];

const wheelKeyRecords = (wheel: WheelKeys) =>
  Object.values(wheel)
    .flat()
    .map((name: string) => sharedRecords.key(codes.code(name)!));

const stickMapping = (code: number) =>
  storedRecord<Library>(
    12,
    (library, handle) => library.GetStickMapping(handle, code),
    (library, handle, bytes) => library.SetStickMapping(handle, bytes),
    { at: 0, value: code },
  );
const motionCurve = storedRecord<Library>(
  20,
  (library, handle) => library.GetMotionSenseCurveHSV(handle, 0),
  (library, handle, bytes) => library.SetMotionSenseCurveHSV(handle, bytes),
);
const motionMapping = storedRecord<Library>(
  11,
  (library, handle) => library.GetMotionSenseMapping(handle),
  (library, handle, bytes) => library.SetMotionSenseMapping(handle, bytes),
);

/** `unit` is the time unit of the model's macros, in milliseconds. */
export const keyRulesBuild1 = (unit: number): KeyRules => ({
  mapping: keyMapping(codes, gradedTurbo),
  macro: { codes, unit, cycleUnit: unit, clearsWithTrigger: false },
  mappingHidesMacro: true,
});

export function sectionsBuild1({ macroSteps, unit }: { macroSteps: number; unit: number }) {
  const rules = keyRulesBuild1(unit);
  const stick = (side: Side) => ({
    field: mappedStick(side, rules),
    records: [
      stickMapping(stickCodes[side]),
      sharedRecords.stickCurve(stickCodes[side]),
      ...wheelKeyRecords(wheelKeys[side]),
    ],
  });
  return {
    KeyProfiles: keyProfiles({
      ...rules,
      keys: 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1 T1 T3 T2 C1 C2 C3 C4 Camera',
      macroKeys: 'FL1 FR1 T1 T3 T2 C1 C2 C3 C4',
      macroSteps,
      mappingRecord: sharedRecords.key,
    }),
    Sticks: combinedPart({ Left: stick('Left'), Right: stick('Right') }),
    BasicInfo: { field: basicInfo, records: [sharedRecords.vibration] },
    Light: {
      field: manyLights,
      records: [sharedRecords.light, dPad, ...LIGHTS.map(sharedRecords.colour)],
    },
    Motion: {
      field: singleMotion(rules),
      records: [motionCurve, motionMapping, ...wheelKeyRecords(wheelKeys.gyro)],
    },
  };
}
