import { converted, text, type Field } from '../../drivers/encoding/fields.ts';
import { keyProfiles } from '../key-profiles.ts';
import { sharedPlaces, together, type Part } from '../places.ts';
import { after, kept } from '../records/fields.ts';
import { keyCodes } from '../records/key-codes.ts';
import { keyMapping, plainTurbo, type KeyRules } from '../records/keys.ts';
import { homeLight, stillHomeLight } from '../records/lights.ts';
import { plainMotion } from '../records/motion.ts';
import { mappingP6S, motionP6S, stickP6S } from '../records/p6s.ts';
import { triggerField } from '../records/response.ts';
import * as settings from '../records/settings.ts';
import { plainStick } from '../records/sticks.ts';
import * as places from './places.ts';

type Place = (typeof places)['dPad'];

const codes = keyCodes.build2;
export const KEYS = 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under FL1 FR1';
const macros = { macroKeys: 'FL1 FR1', macroSteps: 12 };
export const keyRulesV2: KeyRules = {
  mapping: keyMapping(codes, plainTurbo),
  macro: { codes, unit: 1, cycleUnit: 10, clearsWithTrigger: true },
};
export const keyRulesP6S: KeyRules = { ...keyRulesV2, mapping: mappingP6S, isSelfEmpty: true };
const HOME = 0;

const part = <Value>(field: Field<Value>, ...places: Place[]) => ({ field, places });
const sides = <Value>(stick: (side: 'Left' | 'Right') => Field<Value>, place: (code: number) => Place) =>
  together({ Left: part(stick('Left'), place(0)), Right: part(stick('Right'), place(1)) });
const uses = <Value>(field: Field<Value>, place: (code: number) => Place) =>
  together({ Aim: part(field, place(1)), Tilt: part(field, place(0)) });

const BasicInfo = part(settings.basicInfo, sharedPlaces.vibration);
const GamepadInfo = part(settings.gamepadInfo, places.gamepad);
const DPad = part(settings.dPad, places.dPad);
const GlobalSetting = part(settings.globalSetting, places.reportRate);
const lightPlaces = [sharedPlaces.light, places.dPad, sharedPlaces.colour(HOME)];

export const sectionsZ8M2 = {
  KeyProfiles: keyProfiles({
    ...{ ...keyRulesV2, ...macros, keys: `${KEYS} Camera`, place: sharedPlaces.key },
    trigger: triggerField({ hasInvertedEnd: true }),
  }),
  Sticks: sides((side) => plainStick(side, 3), sharedPlaces.stickCurve),
  Light: part(stillHomeLight, ...lightPlaces),
  ...{ BasicInfo, GamepadInfo },
};

export const sectionsZ9XS = {
  KeyProfiles: keyProfiles({ ...keyRulesV2, ...macros, keys: `${KEYS} Camera`, place: sharedPlaces.key }),
  Sticks: sides((side) => plainStick(side, 5), places.stickZ9XS),
  Motion: uses(plainMotion(codes), places.motionZ9XS),
  Light: part(homeLight, ...lightPlaces),
  ...{ BasicInfo, DPad, GamepadInfo, GlobalSetting },
};

/** Each slot has its own. They are those of the slot that was selected last. */
export const slotSectionsP6S = {
  KeyProfiles: keyProfiles({ ...keyRulesP6S, ...macros, keys: KEYS, place: places.keyP6S }),
  Sticks: sides(() => stickP6S, places.stickP6S),
  Motion: uses(motionP6S, places.motionP6S),
  ...{ BasicInfo, DPad, GlobalSetting },
};

/** These are the controller's, whichever slot is active. */
export const sectionsP6S = {
  GamepadInfo,
  Light: part(settings.standLight, places.standLight),
  Screen: part(settings.screen, ...places.screen),
};

const NAME = 32;
const encoder = new TextEncoder();
/** It can fill its whole room, without a NUL behind it. */
const slotName = converted<string, string>(
  text(NAME),
  (stored) => stored,
  (name) => name.slice(0, encoder.encodeInto(name, new Uint8Array(NAME)).read),
);

/** By the slot's number, from 0 to 4. */
export const slotNameP6S = (slot: number): Part<string, places.Library> =>
  part(after(1, kept(slotName)), places.nameP6S(slot));
