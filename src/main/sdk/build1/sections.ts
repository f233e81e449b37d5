import type { Side } from '#common/records/profile.ts';
import { keyProfiles } from '../key-profiles.ts';
import { keyCodes } from '../records/key-codes.ts';
import { gradedTurbo, keyMappingField, type KeyRules } from '../records/keys.ts';
import { lightsBuild1 } from '../records/lights.ts';
import { gyroField } from '../records/motion.ts';
import { basicInfo } from '../records/settings.ts';
import { mappableStickField } from '../records/sticks.ts';
import { directionsInOrder, wheelDirections, type WheelDirections } from '../records/wheel.ts';
import { combinedPart, DEFAULT_SET, sharedRecords, storedRecord } from '../stored-records.ts';
import { dPad } from './d-pad.ts';
import type { Library } from './functions.ts';

const codes = keyCodes.build1;
const stickCodes = { Left: 0, Right: 1 };
/** The lights of the ABXY keys have two codes, one for each layout of these keys. */
const lightCodes = { home: 0, panel: 4, abxy: 5, bayx: 6 };

/** Returns the records of a wheel, one for each direction. */
function wheelRecords(directions: WheelDirections) {
  return directionsInOrder(directions).map((direction) => sharedRecords.key(codes.code(direction)!));
}

/** The record of a stick's output: what the stick controls, and how. */
function stickOutput(stickCode: number) {
  return storedRecord<Library>({
    size: 12,
    read: (library, handle) => library.GetStickMapping(handle, stickCode),
    write: (library, handle, bytes) => library.SetStickMapping(handle, bytes),
    id: { at: 0, value: stickCode },
  });
}

const motionCurve = storedRecord<Library>({
  size: 20,
  read: (library, handle) => library.GetMotionSenseCurveHSV(handle, DEFAULT_SET),
  write: (library, handle, bytes) => library.SetMotionSenseCurveHSV(handle, bytes),
});
const motionMapping = storedRecord<Library>({
  size: 11,
  read: (library, handle) => library.GetMotionSenseMapping(handle),
  write: (library, handle, bytes) => library.SetMotionSenseMapping(handle, bytes),
});

/** `timeUnit` is the unit of the times in macros, in milliseconds. */
export const keyRulesBuild1 = (timeUnit: number): KeyRules => ({
  mapping: keyMappingField(codes, gradedTurbo),
  macro: { codes, timeUnit, cycleTimeUnit: timeUnit, hasStartModeInClearingRecord: false },
  mappingHidesMacro: true,
});

/** The order of each section's records matters, as its field expects their bytes in this order. */
export function sectionsBuild1({ maxMacroSteps, timeUnit }: { maxMacroSteps: number; timeUnit: number }) {
  const rules = keyRulesBuild1(timeUnit);
  const stickPart = (side: Side) => ({
    field: mappableStickField(side, rules),
    records: [
      stickOutput(stickCodes[side]),
      sharedRecords.stickCurve(stickCodes[side]),
      ...wheelRecords(wheelDirections[side]),
    ],
  });
  return {
    KeyProfiles: keyProfiles({
      ...rules,
      keys: 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1 T1 T3 T2 C1 C2 C3 C4 Camera',
      macroKeys: 'FL1 FR1 T1 T3 T2 C1 C2 C3 C4',
      maxMacroSteps,
      mappingRecord: sharedRecords.key,
    }),
    Sticks: combinedPart({ Left: stickPart('Left'), Right: stickPart('Right') }),
    BasicInfo: { field: basicInfo, records: [sharedRecords.vibration] },
    Light: {
      field: lightsBuild1,
      records: [
        sharedRecords.light,
        dPad,
        sharedRecords.colour(lightCodes.abxy),
        sharedRecords.colour(lightCodes.bayx),
        sharedRecords.colour(lightCodes.home),
        sharedRecords.colour(lightCodes.panel),
      ],
    },
    Motion: {
      field: gyroField(rules),
      records: [motionCurve, motionMapping, ...wheelRecords(wheelDirections.gyro)],
    },
  };
}
