import type { Side } from '#common/records/profile.ts';
import { readOnly, type Field } from '../../drivers/encoding/fields.ts';
import { keyProfiles } from '../key-profiles.ts';
import { keyCodes } from '../records/key-codes.ts';
import { keyMappingField, plainTurbo, type KeyRules } from '../records/keys.ts';
import { dPadInLights, dPadLayoutInLights, lightParam, oneColour } from '../records/lights.ts';
import { gyroUseField } from '../records/motion.ts';
import { triggerField } from '../records/response.ts';
import * as settings from '../records/settings.ts';
import { plainStickField } from '../records/sticks.ts';
import { allOptional, combinedPart, sharedRecords, type StoredRecord } from '../stored-records.ts';
import * as records from './stored-records.ts';

type LibraryRecord = StoredRecord<records.Library>;

const codes = keyCodes.build2;
export const KEYS = 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1';
export const macros = { macroKeys: 'FL1 FR1', maxMacroSteps: 12 };
export const keyRulesBuild2: KeyRules = {
  mapping: keyMappingField(codes, plainTurbo),
  macro: { codes, timeUnit: 1, cycleTimeUnit: 10, hasStartModeInClearingRecord: true },
};

/** The gyro of some controllers has separate settings for two uses: aiming and tilting. */
const gyroUseCodes = { Tilt: 0, Aim: 1 };
const HOME_BUTTON = 0;

/** Returns a part of a profile. Several records must be in the order in which the field expects their bytes. */
export function part<Value>(field: Field<Value>, ...records: LibraryRecord[]) {
  return { field, records };
}

/** A part with a value for each stick. Each stick has a record of its own. */
export function sticksPart<Value>(
  fieldOf: (side: Side) => Field<Value>,
  recordOf: (stickCode: number) => LibraryRecord,
) {
  return combinedPart({
    Left: part(fieldOf('Left'), recordOf(records.stickCodes.Left)),
    Right: part(fieldOf('Right'), recordOf(records.stickCodes.Right)),
  });
}

/** A part with a value for each use of the gyro. Each use has a record of its own. */
export function motionPart<Value>(
  fieldOf: (use: 'Aim' | 'Tilt') => Field<Value>,
  recordOf: (useCode: number) => LibraryRecord,
) {
  return combinedPart({
    Aim: part(fieldOf('Aim'), recordOf(gyroUseCodes.Aim)),
    Tilt: part(fieldOf('Tilt'), recordOf(gyroUseCodes.Tilt)),
  });
}

export const BasicInfo = part(settings.basicInfo, sharedRecords.vibration);
export const GamepadInfo = part(settings.gamepadInfo, records.gamepad);
export const DPad = part(settings.dPad, records.dPad);
export const GlobalSetting = part(settings.globalSetting, records.reportRate);

/** The section `Light` of controllers with a light only in the home button. It also has some settings of the D-pad. */
function homeLight<DPad>(effectField: typeof lightParam, dPadField: Field<DPad>) {
  return combinedPart({
    light: part(effectField, sharedRecords.light),
    dpad: part(dPadField, records.dPad),
    color: combinedPart({ home: part(oneColour, sharedRecords.colour(HOME_BUTTON)) }),
  });
}

export const sectionsZ8M2 = {
  KeyProfiles: keyProfiles({
    ...keyRulesBuild2,
    ...macros,
    keys: `${KEYS} Camera`,
    mappingRecord: sharedRecords.key,
    trigger: triggerField({ hasInvertedEnd: true }),
  }),
  Sticks: sticksPart((side) => plainStickField(side, { pointCount: 3 }), sharedRecords.stickCurve),
  /** The light's brightness, speed and mode can't be set. */
  Light: homeLight(readOnly(lightParam), dPadInLights),
  BasicInfo,
  GamepadInfo,
};

export const sectionsZ9XS = {
  KeyProfiles: keyProfiles({
    ...keyRulesBuild2,
    ...macros,
    keys: `${KEYS} Camera`,
    mappingRecord: sharedRecords.key,
    canLackTriggerRecords: true,
  }),
  ...allOptional({
    Sticks: sticksPart((side) => plainStickField(side, { pointCount: 5 }), records.stickZ9XS),
    Motion: motionPart(() => gyroUseField(codes), records.motionZ9XS),
    Light: homeLight(lightParam, dPadLayoutInLights),
    BasicInfo,
    DPad,
    GamepadInfo,
    GlobalSetting,
  }),
};
