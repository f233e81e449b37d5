import { isDeepStrictEqual } from 'node:util';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, record, type Field, type StoredBytes } from '../../drivers/encoding/fields.ts';
import { afterPrefix, flag, writeOnlyIfChanged } from './fields.ts';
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

/** The lowest speed in the first, second and last third of the range. Entry 0 stands for a turbo that is off. */
const lowestSpeeds = [0, 0, 12, 20];

/**
 * The turbo speed of older controllers, or 0 while turbo is off. They store the third of the range that the speed lies
 * in (1 to 3, or 0 for off), and then the speed.
 */
export const gradedTurbo = converted<{ third: number; speed: number }, number>(
  record({ third: byte, speed: byte }),
  {
    toValue: ({ third, speed }) => (third ? speed : 0),
    toStored: (turbo) =>
      turbo > 1
        ? { third: lowestSpeeds.findLastIndex((lowest) => turbo >= lowest), speed: turbo }
        : { third: 0, speed: 1 },
  },
);

/** The turbo speed of newer controllers, or 0 while turbo is off. It's stored twice: as the switch and as the speed. */
export const plainTurbo = converted<{ isOn: number; speed: number }, number>(
  record({ isOn: byte, speed: byte }),
  { toValue: ({ isOn, speed }) => (isOn ? speed : 0), toStored: (turbo) => ({ isOn: turbo, speed: turbo }) },
);

/** The mapping in a key's record, with up to 8 bytes for the keys that it's mapped to. */
export const keyMapping = (codes: CodeTable, turbo: Field<number>): Field<StoredMapping> =>
  afterPrefix(
    8,
    record({ toggleOnPress: flag, turbo: writeOnlyIfChanged(turbo), keys: mappedKeys(codes, 8) }),
  );

const playsMacro = (macro?: Macro): boolean => Boolean(macro?.steps.length);

/**
 * What the key `name` does: its mapping, and its macro if it can have one. The macro's record follows that of the
 * mapping, and has room for `macroSteps` steps.
 */
export function keyField(name: string, rules: KeyRules, macroSteps = 0): Field<KeyProfile> {
  const { mapping, isSelfEmpty, mappingHidesMacro } = rules;
  const macros = macroSteps ? macroField(rules.macro, macroSteps) : undefined;

  /** Removes the steps of a macro that is hidden, as the key is mapped to others. */
  const withoutHidden = (macro: Macro | undefined, mappedTo: readonly string[]): Macro | undefined =>
    macro && mappedTo.length && mappingHidesMacro ? { ...macro, steps: [] } : macro;

  const read = (bytes: StoredBytes, offset: number): KeyProfile => {
    const { keys, ...settings } = mapping.read(bytes, offset);
    const macro = withoutHidden(macros?.read(bytes, offset + mapping.size), keys);
    const mapKeys = keys.length || macro || isSelfEmpty ? keys : ['NC'];
    const key = { ...settings, ...describeMapping(mapKeys, macro, name) };
    return macro ? { key, macro } : { key };
  };

  const keysToStore = (mapKeys: string[], macro: Macro | undefined): string[] => {
    const isMappedToOthers = mapKeys.some((mappedKey) => mappedKey !== name);
    if (isMappedToOthers) return mapKeys;
    return isSelfEmpty || playsMacro(macro) ? [] : [name];
  };

  return {
    size: mapping.size + (macros?.size ?? 0),
    read,
    write(bytes, offset, { key, macro }) {
      const before = read(bytes, offset);
      const keysBefore = mapping.read(bytes, offset).keys;
      const isMappingUnchanged =
        playsMacro(before.macro) === playsMacro(macro) && isDeepStrictEqual(before.key.mapKeys, key.mapKeys);
      const newKeys = isMappingUnchanged ? keysBefore : keysToStore(key.mapKeys, macro);
      mapping.write(bytes, offset, { ...key, keys: newKeys });

      // A mapping that hides the macro also deletes it. Otherwise the macro would come back with a later mapping.
      const newMacro = withoutHidden(macro, newKeys);
      if (!newMacro || !macros) return;
      const macroOffset = offset + mapping.size;
      const wasMapped = keysBefore.length > 0;
      const isMapped = mapping.read(bytes, offset).keys.length > 0;
      // A hidden macro reads like an empty one, but has to be replaced all the same. Even without a mapping in these
      // bytes, it can be hidden: by the mapping of this very change, if that has arrived on the controller before the
      // macro.
      const mayBeHidden =
        mappingHidesMacro && (wasMapped !== isMapped || (!wasMapped && isHidden(bytes, macroOffset)));
      if (mayBeHidden || !isDeepStrictEqual(macros.read(bytes, macroOffset), newMacro))
        macros.write(bytes, macroOffset, newMacro);
    },
  };
}
