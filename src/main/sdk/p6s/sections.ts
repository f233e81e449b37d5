import { converted, text } from '../../drivers/encoding/fields.ts';
import {
  BasicInfo,
  DPad,
  GamepadInfo,
  GlobalSetting,
  KEYS,
  keyRulesBuild2,
  macros,
  motionParts,
  part,
  stickParts,
} from '../build2/sections.ts';
import type { Library } from '../build2/stored-records.ts';
import { keyProfiles } from '../key-profiles.ts';
import { afterPrefix, writeOnlyIfChanged } from '../records/fields.ts';
import type { KeyRules } from '../records/keys.ts';
import { allOptional, optional, type ProfilePart } from '../stored-records.ts';
import * as fields from './fields.ts';
import { screen, standLight } from './stand-and-screen.ts';
import * as records from './stored-records.ts';

export const keyRulesP6S: KeyRules = { ...keyRulesBuild2, mapping: fields.mapping, isSelfEmpty: true };

/** The sections that each slot has. The library reads and writes those of the slot that was selected last. */
export const slotSectionsP6S = {
  KeyProfiles: keyProfiles({ ...keyRulesP6S, ...macros, keys: KEYS, mappingRecord: records.key }),
  BasicInfo,
  DPad,
  ...allOptional({
    Sticks: stickParts(fields.stick, records.stick),
    Motion: motionParts(fields.motion, records.motion),
    GlobalSetting,
  }),
};

/** The sections that belong to the whole controller, whichever slot is selected. */
export const sectionsP6S = {
  GamepadInfo,
  ...allOptional({ Light: standLight, Screen: screen }),
};

/** In bytes. */
const MAX_NAME_LENGTH = 32;
const encoder = new TextEncoder();
/** Cuts a name that is too long after its last whole character. The longest names have no NUL behind them. */
const slotName = converted<string, string>(text(MAX_NAME_LENGTH), {
  toValue: (stored) => stored,
  toStored: (name) => name.slice(0, encoder.encodeInto(name, new Uint8Array(MAX_NAME_LENGTH)).read),
});

/** Takes the slot's number, from 0 to 4. */
export const slotNameP6S = (slot: number): ProfilePart<string, Library> =>
  optional(part(afterPrefix(1, writeOnlyIfChanged(slotName)), records.slotName(slot)));
