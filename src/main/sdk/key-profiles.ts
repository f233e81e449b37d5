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

/** The keys of a model, and how it stores them. */
interface KeyLayout<Library extends SharedLibrary> extends KeyRules {
  /** Names of all keys, with spaces between them. */
  keys: string;
  /** Names of the keys that can play a macro, with spaces between them. */
  macroKeys: string;
  /** The most steps that a macro can have. */
  macroSteps: number;
  /** Returns the record with the mapping of a key. */
  mappingRecord(code: number): StoredRecord<Library>;
  trigger?: ReturnType<typeof triggerField>;
  /** A controller of the model may lack the records with the triggers' dead zones and curves. */
  hasOptionalTriggers?: true;
}

const triggers = ['L2', 'R2'];

/** The section `KeyProfiles`: the mapping of every key, the macros, and the settings of both triggers. */
export function keyProfiles<Library extends SharedLibrary>(layout: KeyLayout<Library>) {
  const { keys, macroKeys, macroSteps, mappingRecord, hasOptionalTriggers } = layout;
  const { trigger: triggerSettings = triggerField() } = layout;
  const { codes } = layout.macro;

  function mappingPart(name: string): ProfilePart<KeyProfile, Library> {
    const code = codes.code(name)!;
    const withoutMacro = { field: keyField(name, layout), records: [mappingRecord(code)] };
    if (!macroKeys.split(' ').includes(name)) return withoutMacro;
    const macro = macroRecord(code, layout.macro, macroSteps, layout.mappingHidesMacro);
    return {
      field: keyField(name, layout, macroSteps),
      records: [...withoutMacro.records, macro],
      optional: [macro],
      reduce: (isAvailable) => availablePart(withoutMacro, isAvailable),
    };
  }

  function keyPart(name: string): ProfilePart<KeyProfile, Library> {
    const key = mappingPart(name);
    if (!triggers.includes(name)) return key;
    const records = [sharedRecords.trigger(triggers.indexOf(name))];
    const trigger = { field: triggerSettings, records, optional: hasOptionalTriggers ? records : [] };
    return convertedPart(
      combinedPart({ key, trigger }),
      ({ key, trigger }) => ({ ...key, ...trigger }),
      (profile) => ({ key: profile, trigger: profile }),
    );
  }

  return combinedPart(Object.fromEntries(keys.split(' ').map((name) => [name, keyPart(name)])));
}
