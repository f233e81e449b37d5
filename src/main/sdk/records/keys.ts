import { isDeepStrictEqual } from 'node:util';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, record, type Field, type Image } from '../../drivers/encoding/fields.ts';
import { flag, lossy, skip } from './fields.ts';
import { isHidden, macroField, type MacroRules } from './macro.ts';
import { mappedKeys } from './mapped-keys.ts';

/** The settings in a key's record. */
export interface StoredMapping {
  toggleOnPress: boolean;
  turbo: number;
  /** The names of the keys that it's mapped to. Without any, it does nothing, or plays its macro. */
  keys: string[];
}

/** How a model stores its keys. */
export interface KeyRules {
  mapping: Field<StoredMapping>;
  macro: MacroRules;
  /** A key with its own function is stored without keys, and not as mapped to itself. */
  isSelfEmpty?: boolean;
  /** A key that is mapped to others plays no macro, even if there are steps in its macro's record. */
  mappingHidesMacro?: boolean;
}

/** The lowest speed in each third of the range. The first entry stands for a turbo that is off. */
const speedThirds = [0, 0, 12, 20];

/** Older controllers store the third of the range that the speed lies in, and then the speed. */
export const gradedTurbo = converted<{ third: number; speed: number }, number>(
  record({ third: byte, speed: byte }),
  ({ third, speed }) => (third ? speed : 0),
  (turbo) =>
    turbo > 1
      ? { third: speedThirds.findLastIndex((lowest) => turbo >= lowest), speed: turbo }
      : { third: 0, speed: 1 },
);
export const plainTurbo = converted<{ isOn: number; speed: number }, number>(
  record({ isOn: byte, speed: byte }),
  ({ isOn, speed }) => (isOn ? speed : 0),
  (turbo) => ({ isOn: turbo, speed: turbo }),
);

export const keyMapping = (codes: CodeTable, turbo: Field<number>): Field<StoredMapping> =>
  skip(8, record({ toggleOnPress: flag, turbo: lossy(turbo), keys: mappedKeys(codes, 8) }));

const playsMacro = (macro?: Macro): boolean => Boolean(macro?.steps.length);

/** The record of the key `name`. If the key can have a macro, it's followed by the record for `macroSteps` steps. */
export function keyField(name: string, rules: KeyRules, macroSteps = 0): Field<KeyProfile> {
  const { mapping, isSelfEmpty, mappingHidesMacro } = rules;
  const macros = macroSteps ? macroField(rules.macro, macroSteps) : undefined;
  const withoutHidden = (macro: Macro | undefined, keys: readonly string[]): Macro | undefined =>
    macro && keys.length && mappingHidesMacro ? { ...macro, steps: [] } : macro;

  const read = (image: Image, at: number): KeyProfile => {
    const { keys, ...settings } = mapping.read(image, at);
    const macro = withoutHidden(macros?.read(image, at + mapping.size), keys);
    const mapKeys = keys.length || macro || isSelfEmpty ? keys : ['NC'];
    return { key: { ...settings, ...describeMapping(mapKeys, macro, name) }, ...(macro && { macro }) };
  };

  const keysToStore = ({ key: { mapKeys }, macro }: KeyProfile): string[] => {
    if (mapKeys.some((mapped) => mapped !== name)) return mapKeys;
    return isSelfEmpty || playsMacro(macro) ? [] : [name];
  };

  return {
    size: mapping.size + (macros?.size ?? 0),
    read,
    write(image, at, value) {
      const { key, macro } = value;
      const before = read(image, at);
      const storedKeys = (): string[] => mapping.read(image, at).keys;
      const wasMapped = storedKeys().length > 0;
      const isMappingUnchanged =
        playsMacro(before.macro) === playsMacro(macro) && isDeepStrictEqual(before.key.mapKeys, key.mapKeys);
      const keys = isMappingUnchanged ? storedKeys() : keysToStore(value);
      mapping.write(image, at, { ...key, keys });

      const macroAt = at + mapping.size;
      // A mapping that hides the macro also deletes it. Otherwise the macro would come back with a later mapping.
      const newMacro = withoutHidden(macro, keys);
      // A hidden macro reads like an empty one, but has to be replaced all the same. Even without a mapping in this
      // image, it can be hidden: by the mapping of this very change, if that has arrived on the controller before the
      // macro.
      const mayBeHidden =
        mappingHidesMacro &&
        (wasMapped !== storedKeys().length > 0 || (!wasMapped && isHidden(image, macroAt)));
      if (newMacro && macros && (mayBeHidden || !isDeepStrictEqual(macros.read(image, macroAt), newMacro)))
        macros.write(image, macroAt, newMacro);
    },
  };
}
