import type { Side } from '#common/records/profile.ts';
import { readOnly, type Field } from '../../drivers/encoding/fields.ts';
import { keyProfiles } from '../key-profiles.ts';
import { keyCodes } from '../records/key-codes.ts';
import { keyMapping, plainTurbo, type KeyRules } from '../records/keys.ts';
import { dPadBesideLights, dPadOfLights, lightParam, oneColour } from '../records/lights.ts';
import { plainMotion } from '../records/motion.ts';
import { triggerField } from '../records/response.ts';
import * as settings from '../records/settings.ts';
import { plainStick } from '../records/sticks.ts';
import { allOptional, combinedPart, sharedRecords, type StoredRecord } from '../stored-records.ts';
import * as records from './stored-records.ts';

type LibraryRecord = StoredRecord<records.Library>;

const codes = keyCodes.build2;
export const KEYS = 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1';
export const macros = { macroKeys: 'FL1 FR1', macroSteps: 12 };
export const keyRulesBuild2: KeyRules = {
  mapping: keyMapping(codes, plainTurbo),
  macro: { codes, unit: 1, cycleUnit: 10, clearsWithTrigger: true },
};
/** The code of the home button's light. */
const HOME = 0;

export const part = <Value>(field: Field<Value>, ...records: LibraryRecord[]) => ({ field, records });
export const stickParts = <Value>(
  fieldOf: (side: Side) => Field<Value>,
  recordOf: (code: number) => LibraryRecord,
) => combinedPart({ Left: part(fieldOf('Left'), recordOf(0)), Right: part(fieldOf('Right'), recordOf(1)) });
/** The gyro has separate settings for aiming and for tilting. */
export const motionParts = <Value>(
  fieldOf: (use: 'Aim' | 'Tilt') => Field<Value>,
  recordOf: (code: number) => LibraryRecord,
) => combinedPart({ Aim: part(fieldOf('Aim'), recordOf(1)), Tilt: part(fieldOf('Tilt'), recordOf(0)) });

export const BasicInfo = part(settings.basicInfo, sharedRecords.vibration);
export const GamepadInfo = part(settings.gamepadInfo, records.gamepad);
export const DPad = part(settings.dPad, records.dPad);
export const GlobalSetting = part(settings.globalSetting, records.reportRate);

/** The section `Light` of a controller whose only light is in the home button. */
const homeLight = <DPad>(effect: typeof lightParam, dpad: Field<DPad>) =>
  combinedPart({
    light: part(effect, sharedRecords.light),
    dpad: part(dpad, records.dPad),
    color: combinedPart({ home: part(oneColour, sharedRecords.colour(HOME)) }),
  });

export const sectionsZ8M2 = {
  KeyProfiles: keyProfiles({
    ...keyRulesBuild2,
    ...macros,
    keys: `${KEYS} Camera`,
    mappingRecord: sharedRecords.key,
    trigger: triggerField({ hasInvertedEnd: true }),
  }),
  Sticks: stickParts((side) => plainStick(side, 3), sharedRecords.stickCurve),
  /** Brightness, speed and mode can't be set. */
  Light: homeLight(readOnly(lightParam), dPadOfLights),
  BasicInfo,
  GamepadInfo,
};

export const sectionsZ9XS = {
  KeyProfiles: keyProfiles({
    ...keyRulesBuild2,
    ...macros,
    keys: `${KEYS} Camera`,
    mappingRecord: sharedRecords.key,
    hasOptionalTriggers: true,
  }),
  ...allOptional({
    Sticks: stickParts((side) => plainStick(side, 5), records.stickZ9XS),
    Motion: motionParts(() => plainMotion(codes), records.motionZ9XS),
    Light: homeLight(lightParam, dPadBesideLights),
    BasicInfo,
    DPad,
    GamepadInfo,
    GlobalSetting,
  }),
};
