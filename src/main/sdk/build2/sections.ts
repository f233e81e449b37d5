import type { Side } from '#common/records/profile.ts';
import { readOnly, type Field } from '../../drivers/encoding/fields.ts';
import { keyProfiles } from '../key-profiles.ts';
import { sharedPlaces, spareAll, together } from '../places.ts';
import { keyCodes } from '../records/key-codes.ts';
import { keyMapping, plainTurbo, type KeyRules } from '../records/keys.ts';
import { dPadBesideLights, dPadOfLights, lightParam, oneColour } from '../records/lights.ts';
import { plainMotion } from '../records/motion.ts';
import { triggerField } from '../records/response.ts';
import * as settings from '../records/settings.ts';
import { plainStick } from '../records/sticks.ts';
import * as places from './places.ts';

type Place = (typeof places)['dPad'];

const codes = keyCodes.build2;
export const KEYS = 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1';
export const macros = { macroKeys: 'FL1 FR1', macroSteps: 12 };
export const keyRulesV2: KeyRules = {
  mapping: keyMapping(codes, plainTurbo),
  macro: { codes, unit: 1, cycleUnit: 10, clearsWithTrigger: true },
};
const HOME = 0;

export const part = <Value>(field: Field<Value>, ...places: Place[]) => ({ field, places });
export const sides = <Value>(stick: (side: Side) => Field<Value>, place: (code: number) => Place) =>
  together({ Left: part(stick('Left'), place(0)), Right: part(stick('Right'), place(1)) });
export const uses = <Value>(gyro: (use: 'Aim' | 'Tilt') => Field<Value>, place: (code: number) => Place) =>
  together({ Aim: part(gyro('Aim'), place(1)), Tilt: part(gyro('Tilt'), place(0)) });

export const BasicInfo = part(settings.basicInfo, sharedPlaces.vibration);
export const GamepadInfo = part(settings.gamepadInfo, places.gamepad);
export const DPad = part(settings.dPad, places.dPad);
export const GlobalSetting = part(settings.globalSetting, places.reportRate);

/** Of the home button. */
const light = <DPad>(shining: typeof lightParam, dpad: Field<DPad>) =>
  together({
    light: part(shining, sharedPlaces.light),
    dpad: part(dpad, places.dPad),
    color: together({ home: part(oneColour, sharedPlaces.colour(HOME)) }),
  });

export const sectionsZ8M2 = {
  KeyProfiles: keyProfiles({
    ...keyRulesV2,
    ...macros,
    keys: `${KEYS} Camera`,
    place: sharedPlaces.key,
    trigger: triggerField({ hasInvertedEnd: true }),
  }),
  Sticks: sides((side) => plainStick(side, 3), sharedPlaces.stickCurve),
  /** How it shines can't be set. */
  Light: light(readOnly(lightParam), dPadOfLights),
  BasicInfo,
  GamepadInfo,
};

export const sectionsZ9XS = {
  KeyProfiles: keyProfiles({
    ...keyRulesV2,
    ...macros,
    keys: `${KEYS} Camera`,
    place: sharedPlaces.key,
    hasSpareTriggers: true,
  }),
  ...spareAll({
    Sticks: sides((side) => plainStick(side, 5), places.stickZ9XS),
    Motion: uses(() => plainMotion(codes), places.motionZ9XS),
    Light: light(lightParam, dPadBesideLights),
    BasicInfo,
    DPad,
    GamepadInfo,
    GlobalSetting,
  }),
};
