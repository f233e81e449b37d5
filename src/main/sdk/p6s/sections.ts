import { converted, text } from '../../drivers/encoding/fields.ts';
import type { Library } from '../build2/places.ts';
import {
  BasicInfo,
  DPad,
  GamepadInfo,
  GlobalSetting,
  KEYS,
  keyRulesV2,
  macros,
  part,
  sides,
  uses,
} from '../build2/sections.ts';
import { keyProfiles } from '../key-profiles.ts';
import { spare, spareAll, type Part } from '../places.ts';
import { after, kept } from '../records/fields.ts';
import type { KeyRules } from '../records/keys.ts';
import * as places from './places.ts';
import * as records from './records.ts';
import { screen, standLight } from './stand-and-screen.ts';

export const keyRulesP6S: KeyRules = { ...keyRulesV2, mapping: records.mapping, isSelfEmpty: true };

/** Each slot has its own. They are those of the slot that was selected last. */
export const slotSectionsP6S = {
  KeyProfiles: keyProfiles({ ...keyRulesP6S, ...macros, keys: KEYS, place: places.key }),
  BasicInfo,
  DPad,
  ...spareAll({
    Sticks: sides(records.stick, places.stick),
    Motion: uses(records.motion, places.motion),
    GlobalSetting,
  }),
};

/** These are the controller's, whichever slot is active. */
export const sectionsP6S = {
  GamepadInfo,
  ...spareAll({ Light: standLight, Screen: screen }),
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
export const slotNameP6S = (slot: number): Part<string, Library> =>
  spare(part(after(1, kept(slotName)), places.name(slot)));
