import { converted, text } from '../../drivers/encoding/fields.ts';
import {
  BasicInfo,
  DPad,
  GamepadInfo,
  GlobalSetting,
  KEYS,
  keyRulesBuild2,
  macros,
  motionPart,
  part,
  sticksPart,
} from '../build2/sections.ts';
import type { Library } from '../build2/stored-records.ts';
import { keyProfiles } from '../key-profiles.ts';
import { afterId, writeOnlyIfChanged } from '../records/fields.ts';
import type { KeyRules } from '../records/keys.ts';
import { allOptional, optional, type ProfilePart } from '../stored-records.ts';
import * as fields from './fields.ts';
import { screen, standLight } from './stand-and-screen.ts';
import * as records from './stored-records.ts';

export const keyRulesP6S: KeyRules = {
  ...keyRulesBuild2,
  mapping: fields.mappingField,
  storesOwnFunctionAsEmpty: true,
};

/** The library reads and writes these sections for the slot that was selected last. */
export const slotSectionsP6S = {
  KeyProfiles: keyProfiles({ ...keyRulesP6S, ...macros, keys: KEYS, mappingRecord: records.key }),
  BasicInfo,
  DPad,
  ...allOptional({
    Sticks: sticksPart(fields.stickField, records.stick),
    Motion: motionPart(fields.gyroUseField, records.motion),
    GlobalSetting,
  }),
};

/** These sections belong to the whole controller, whichever slot is selected. */
export const sectionsP6S = {
  GamepadInfo,
  ...allOptional({ Light: standLight, Screen: screen }),
};

const NAME_SIZE = 32;
const encoder = new TextEncoder();
/** The name of a slot. If it's too long, only the characters that fit are stored. */
const slotName = converted<string, string>(text(NAME_SIZE), {
  toValue: (stored) => stored,
  toStored(name) {
    const { read: storedLength } = encoder.encodeInto(name, new Uint8Array(NAME_SIZE));
    return name.slice(0, storedLength);
  },
});

/** The section `ProfileName`. `slotIndex` is the slot's index in `slotsP6S`. */
export const slotNameP6S = (slotIndex: number): ProfilePart<string, Library> =>
  optional(part(afterId(writeOnlyIfChanged(slotName)), records.slotName(slotIndex)));
