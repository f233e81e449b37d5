import { isDeepStrictEqual } from 'node:util';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyProfile, Macro } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, converted, record, type Field, type Image } from '../../drivers/encoding/fields.ts';
import { after, isOn, kept } from './fields.ts';
import { isHidden, macroField, type MacroRules } from './macro.ts';
import { mappedKeys } from './mapped-keys.ts';

/** What a key's record tells. */
export interface StoredMapping {
  toggleOnPress: boolean;
  turbo: number;
  /** Without any, the key does nothing, or plays its macro. */
  keys: string[];
}

export interface KeyRules {
  mapping: Field<StoredMapping>;
  macro: MacroRules;
  /** A key that nobody mapped is stored without keys, and not as mapped to itself. */
  isSelfEmpty?: boolean;
  /** A key that acts as others plays no macro, and what is stored of one counts for nothing. */
  mappingHidesMacro?: boolean;
}

/** Older controllers also want to know in which third of its range the speed is. */
const thirds = [0, 0, 12, 20];

export const gradedTurbo = converted<{ third: number; speed: number }, number>(
  record({ third: byte, speed: byte }),
  ({ third, speed }) => (third ? speed : 0),
  (turbo) =>
    turbo > 1
      ? { third: thirds.findLastIndex((least) => turbo >= least), speed: turbo }
      : { third: 0, speed: 1 },
);
export const plainTurbo = converted<{ isOn: number; speed: number }, number>(
  record({ isOn: byte, speed: byte }),
  ({ isOn, speed }) => (isOn ? speed : 0),
  (turbo) => ({ isOn: turbo, speed: turbo }),
);

export const keyMapping = (codes: CodeTable, turbo: Field<number>): Field<StoredMapping> =>
  after(8, record({ toggleOnPress: isOn, turbo: kept(turbo), keys: mappedKeys(codes, 8) }));

const playsMacro = (macro?: Macro): boolean => Boolean(macro?.steps.length);

/** A key's record, followed by those of its macro when it can have so many steps. */
export function keyField(own: string, rules: KeyRules, macroSteps = 0): Field<KeyProfile> {
  const { mapping, isSelfEmpty, mappingHidesMacro } = rules;
  const macros = macroSteps ? macroField(rules.macro, macroSteps) : undefined;
  const read = (image: Image, at: number): KeyProfile => {
    const { keys, ...settings } = mapping.read(image, at);
    const stored = macros?.read(image, at + mapping.size);
    const macro = stored && keys.length && mappingHidesMacro ? { ...stored, steps: [] } : stored;
    const mapKeys = keys.length || macro || isSelfEmpty ? keys : ['NC'];
    return { key: { ...settings, ...describeMapping(mapKeys, macro, own) }, ...(macro && { macro }) };
  };
  const targetsOf = ({ key: { mapKeys }, macro }: KeyProfile): string[] => {
    if (mapKeys.some((name) => name !== own)) return mapKeys;
    return isSelfEmpty || playsMacro(macro) ? [] : [own];
  };
  return {
    size: mapping.size + (macros?.size ?? 0),
    read,
    write(image, at, value) {
      const { key, macro } = value;
      const held = read(image, at);
      const isSame =
        playsMacro(held.macro) === playsMacro(macro) && isDeepStrictEqual(held.key.mapKeys, key.mapKeys);
      const keys = isSame ? mapping.read(image, at).keys : targetsOf(value);
      const isMapped = (): boolean => mapping.read(image, at).keys.length > 0;
      const wasMapped = isMapped();
      mapping.write(image, at, { ...key, keys });
      const macroAt = at + mapping.size;
      // Nothing stays hidden, or comes out. What is hidden already can have been so by this very change.
      const shown = macro && keys.length && mappingHidesMacro ? { ...macro, steps: [] } : macro;
      // Its mapping can have arrived before its macro, and hide that by now.
      const isTurned =
        mappingHidesMacro && (wasMapped !== isMapped() || (!wasMapped && isHidden(image, macroAt)));
      if (shown && macros && (isTurned || !isDeepStrictEqual(macros.read(image, macroAt), shown)))
        macros.write(image, macroAt, shown);
    },
  };
}
