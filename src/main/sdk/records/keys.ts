import { isDeepStrictEqual } from 'node:util';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, struct, type Field, type StoredBytes } from '../../drivers/encoding/fields.ts';
import { afterPrefix, flag, writeOnlyIfChanged } from './fields.ts';
import { NO_KEY } from './key-codes.ts';
import { isHiddenMacro, macroField, type MacroRules } from './macro.ts';
import { mappedKeysField } from './mapped-keys.ts';

export interface StoredMapping {
  toggleOnPress: boolean;
  turbo: number;
  /**
   * The keys that the mapped key presses. If there are none, it does nothing, plays its macro or has its own function,
   * depending on the model.
   */
  keys: string[];
}

export interface KeyRules {
  mapping: Field<StoredMapping>;
  macro: MacroRules;
  /** Whether a key with its own function is stored as mapped to no keys, and not as mapped to itself. */
  storesOwnFunctionAsEmpty?: boolean;
  /** Whether a mapped key doesn't play its macro. Then the macro can't be read, either. */
  mappingHidesMacro?: boolean;
}

/** The turbo of a key: how fast the key is pressed automatically. With mode 0, the turbo is off at any speed. */
const storedTurbo = struct({ mode: byte, speed: byte });
const turboSpeed = ({ mode, speed }: { mode: number; speed: number }): number => (mode === 0 ? 0 : speed);

/** Returns the mode that older controllers store for a speed: 1 for slow, 2 for medium and 3 for fast. */
function turboMode(speed: number): number {
  if (speed < 12) return 1;
  return speed < 20 ? 2 : 3;
}

/** The turbo speed on older controllers. At speed 0, the turbo is off. Speed 1 is stored as off, too. */
export const gradedTurbo = converted<{ mode: number; speed: number }, number>(storedTurbo, {
  toValue: turboSpeed,
  toStored: (speed) => (speed > 1 ? { mode: turboMode(speed), speed } : { mode: 0, speed: 1 }),
});

/** The turbo speed on newer controllers, which also store the speed as the mode. At speed 0, the turbo is off. */
export const plainTurbo = converted<{ mode: number; speed: number }, number>(storedTurbo, {
  toValue: turboSpeed,
  toStored: (speed) => ({ mode: speed, speed }),
});

/** A key's record begins with 7 bytes that the program doesn't use, and the key's code. */
const KEY_PREFIX_SIZE = 8;
const MAX_MAPPING_SIZE = 8;

/** Converts a key's mapping as most models store it. Only the codes of the keys and the field for the turbo differ. */
export function keyMappingField(codes: CodeTable, turbo: Field<number>): Field<StoredMapping> {
  // The members are in the order in which the record stores them.
  const mapping = struct({
    toggleOnPress: flag,
    turbo: writeOnlyIfChanged(turbo),
    keys: mappedKeysField(codes, MAX_MAPPING_SIZE),
  });
  return afterPrefix(KEY_PREFIX_SIZE, mapping);
}

const hasSteps = (macro?: Macro): boolean => Boolean(macro?.steps.length);

/** Converts what a key does: the record of its mapping, then that of its macro with room for `maxMacroSteps` steps. */
export function keyField(ownName: string, rules: KeyRules, maxMacroSteps = 0): Field<KeyProfile> {
  const { mapping: mappingField, storesOwnFunctionAsEmpty, mappingHidesMacro } = rules;
  const ownMacroField = maxMacroSteps > 0 ? macroField(rules.macro, maxMacroSteps) : undefined;
  /** Whether a key without a mapping does nothing. Otherwise, it plays its macro or has its own function. */
  const doesNothingIfUnmapped = !ownMacroField && !storesOwnFunctionAsEmpty;

  /** Returns the macro, but without steps if the mapping hides it. On some models, a mapped key plays no macro. */
  function withoutHiddenSteps(macro: Macro | undefined, mappedKeys: readonly string[]): Macro | undefined {
    const isHidden = mappingHidesMacro && mappedKeys.length > 0;
    return macro && isHidden ? { ...macro, steps: [] } : macro;
  }

  /** Reads what the key does from the records of its mapping and its macro. */
  function read(bytes: StoredBytes, offset: number): KeyProfile {
    const { keys: storedKeys, ...settings } = mappingField.read(bytes, offset);
    const storedMacro = ownMacroField?.read(bytes, offset + mappingField.size);
    const macro = withoutHiddenSteps(storedMacro, storedKeys);
    const isUnmapped = !storedKeys.length;
    const mapKeys = isUnmapped && doesNothingIfUnmapped ? [NO_KEY] : storedKeys;
    const key = { ...settings, ...describeMapping(mapKeys, macro, ownName) };
    return macro ? { key, macro } : { key };
  }

  /**
   * Returns the keys to store as the mapping. There are two forms for a key that isn't mapped to others: its own name,
   * or an empty list.
   */
  function keysToStore(bytes: StoredBytes, offset: number, { key, macro }: KeyProfile): string[] {
    const { mapKeys } = key;
    const stored = read(bytes, offset);
    const playsMacro = hasSteps(macro);
    const playedMacro = hasSteps(stored.macro);
    const isUnchanged = isDeepStrictEqual(stored.key.mapKeys, mapKeys) && playsMacro === playedMacro;
    // This keeps the form that is stored.
    if (isUnchanged) return mappingField.read(bytes, offset).keys;

    const isMappedToOtherKeys = mapKeys.some((mappedKey) => mappedKey !== ownName);
    if (isMappedToOtherKeys) return mapKeys;
    // On some models, a key only plays its macro if its mapping is empty.
    const mustBeEmpty = playsMacro || storesOwnFunctionAsEmpty;
    return mustBeEmpty ? [] : [ownName];
  }

  function isMapped(bytes: StoredBytes, offset: number): boolean {
    return mappingField.read(bytes, offset).keys.length > 0;
  }

  return {
    size: mappingField.size + (ownMacroField?.size ?? 0),
    read,
    write(bytes, offset, profile) {
      const wasMapped = isMapped(bytes, offset);
      const keys = keysToStore(bytes, offset, profile);
      const { toggleOnPress, turbo } = profile.key;
      mappingField.write(bytes, offset, { toggleOnPress, turbo, keys });

      // A mapping that hides the macro also deletes it. Otherwise, removing the mapping would bring the macro back.
      const macro = withoutHiddenSteps(profile.macro, keys);
      if (!macro || !ownMacroField) return;
      const macroOffset = offset + mappingField.size;
      // In `bytes`, a hidden macro always looks empty. So the macro is also written if it seems unchanged.
      const isMappingAddedOrRemoved = wasMapped !== isMapped(bytes, offset);
      // If the answer to an earlier write got lost, the controller has a newer mapping than `bytes`.
      const isHiddenByNewerMapping = !wasMapped && isHiddenMacro(bytes, macroOffset);
      const mayBeHidden = mappingHidesMacro && (isMappingAddedOrRemoved || isHiddenByNewerMapping);
      const hasChanged = !isDeepStrictEqual(ownMacroField.read(bytes, macroOffset), macro);
      if (mayBeHidden || hasChanged) ownMacroField.write(bytes, macroOffset, macro);
    },
  };
}
