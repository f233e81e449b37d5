import type { KeyProfile } from '#common/records/profile.ts';
import { keyField, type KeyRules } from './records/keys.ts';
import { triggerField } from './records/response.ts';
import {
  availablePart,
  combinedPart,
  convertedPart,
  macroRecord,
  sharedRecords,
  type ProfilePart,
  type SharedLibrary,
  type StoredRecord,
} from './stored-records.ts';

interface KeyLayout<Library extends SharedLibrary> extends KeyRules {
  /** The names of all keys, with spaces between them. */
  keys: string;
  /** The names of the keys that can play a macro, with spaces between them. */
  macroKeys: string;
  maxMacroSteps: number;
  mappingRecord(code: number): StoredRecord<Library>;
  /** Converts a trigger's dead zone and curve. Only for models that store these settings in an unusual way. */
  trigger?: ReturnType<typeof triggerField>;
  /** Some controllers of the model lack the records with the triggers' dead zones and curves. */
  canLackTriggerRecords?: true;
}

/** The keys that are triggers. Their index in this list is their code in the records of dead zones and curves. */
const triggers = ['L2', 'R2'];

/** The section `KeyProfiles`: the mapping of every key, the macros, and the settings of both triggers. */
export function keyProfiles<Library extends SharedLibrary>(layout: KeyLayout<Library>) {
  const { keys, macroKeys, maxMacroSteps, mappingRecord, canLackTriggerRecords } = layout;
  const { trigger: triggerSettingsField = triggerField() } = layout;
  const { codes } = layout.macro;

  /** What a key does: its mapping and, if the key can play one, its macro. */
  function functionPart(keyName: string): ProfilePart<KeyProfile, Library> {
    const code = codes.code(keyName)!;
    const mappingOnly = { field: keyField(keyName, layout), records: [mappingRecord(code)] };
    const canPlayMacro = macroKeys.split(' ').includes(keyName);
    if (!canPlayMacro) return mappingOnly;
    const macro = macroRecord(code, layout.macro, maxMacroSteps, layout.mappingHidesMacro);
    return {
      field: keyField(keyName, layout, maxMacroSteps),
      records: [...mappingOnly.records, macro],
      // If the controller doesn't return the macro, the mapping can be used without it.
      optional: [macro],
      onlyAvailable: (isAvailable) => availablePart(mappingOnly, isAvailable),
    };
  }

  /** All settings of a key. A trigger also has a dead zone and a curve, in a record of their own. */
  function keyPart(keyName: string): ProfilePart<KeyProfile, Library> {
    const keyFunction = functionPart(keyName);
    const isTrigger = triggers.includes(keyName);
    if (!isTrigger) return keyFunction;
    const records = [sharedRecords.trigger(triggers.indexOf(keyName))];
    const optional = canLackTriggerRecords ? records : [];
    const triggerSettings = { field: triggerSettingsField, records, optional };
    return convertedPart(combinedPart({ keyFunction, triggerSettings }), {
      toValue: (stored) => ({ ...stored.keyFunction, ...stored.triggerSettings }),
      // Both fields get all members of the key's profile, and each stores only those that it knows.
      toStored: (keyProfile) => ({ keyFunction: keyProfile, triggerSettings: keyProfile }),
    });
  }

  const partsByKey = keys.split(' ').map((keyName) => [keyName, keyPart(keyName)] as const);
  return combinedPart(Object.fromEntries(partsByKey));
}
