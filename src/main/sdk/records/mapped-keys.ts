import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import type { Field } from '../../drivers/encoding/fields.ts';
import { codeOf, lossy } from './fields.ts';
import { heldKeyCodes, keyBits } from './key-codes.ts';

/** A kind of keys that a key can be mapped to, and how these are stored as bytes. */
interface KeyKind {
  /** Whether a key is of this kind, by its name. */
  includes(name: string): boolean;
  encode(names: readonly string[]): number[];
  decode(bytes: readonly number[]): (string | undefined)[];
}

const namesOfBits = (names: readonly string[], bits = 0): string[] =>
  names.filter((_, bit) => (bits >> bit) & 1);
const bitsOfNames = (allNames: readonly string[], names: readonly string[]): number =>
  names.reduce((bits, name) => (allNames.includes(name) ? bits | (1 << allNames.indexOf(name)) : bits), 0);

/** Leaves out names without a code, as 0 would be another key. */
const codesOfNames = (table: CodeTable, names: readonly string[]): number[] =>
  names.flatMap((name) => codeOf(table, name) ?? []);

const { modifiers, mouse, media } = keyBits;
/** How the mouse wheel is stored: turned up, down, or both. */
const WHEEL_UP = 1;
const WHEEL_DOWN = 255;
const WHEEL_BOTH = 128;

const keyboard: KeyKind = {
  includes: (name) => name.includes('KB_'),
  encode: (names) => [
    bitsOfNames(modifiers, names),
    ...codesOfNames(
      heldKeyCodes,
      names.filter((name) => !modifiers.includes(name)),
    ),
  ],
  decode: ([bits, ...codes]) => [
    ...namesOfBits(modifiers, bits),
    ...codes.filter(Boolean).map((code) => heldKeyCodes.name(code)),
  ],
};

const mouseKeys: KeyKind = {
  includes: (name) => name.includes('MS_'),
  encode(names) {
    const isUp = names.includes('MS_WHEEL_UP');
    const isDown = names.includes('MS_WHEEL_DOWN');
    const wheel = isUp && isDown ? WHEEL_BOTH : isUp ? WHEEL_UP : isDown ? WHEEL_DOWN : 0;
    return [0, 0, wheel, bitsOfNames(mouse, names)];
  },
  decode: ([, , wheel = 0, bits]) => [
    ...([WHEEL_UP, WHEEL_BOTH].includes(wheel) ? ['MS_WHEEL_UP'] : []),
    ...([WHEEL_DOWN, WHEEL_BOTH].includes(wheel) ? ['MS_WHEEL_DOWN'] : []),
    ...namesOfBits(mouse, bits),
  ],
};

const mediaKeys: KeyKind = {
  includes: (name) => media.includes(name),
  encode: (names) => [0, 0, 0, bitsOfNames(media, names)],
  decode: ([, , , bits]) => namesOfBits(media, bits),
};

const controllerKeys = (table: CodeTable): KeyKind => ({
  includes: (name) => !name.includes('_'),
  encode: (names) => codesOfNames(table, names),
  decode: (codes) => codes.map((code) => table.name(code)),
});

/**
 * The names of the keys that a key is mapped to. Stored as the number of their kind, the count of bytes, and
 * `maxBytes` bytes for the keys. Without any names, the key does nothing, or plays its macro.
 */
export function mappedKeys(table: CodeTable, maxBytes: number): Field<string[]> {
  /** By the number that the controller stores. */
  const kinds = [undefined, controllerKeys(table), keyboard, mouseKeys, mediaKeys];
  // Media keys are also keys of a keyboard, so that kind (2) is tried after theirs (4).
  const kindOf = (names: readonly string[]): number =>
    [4, 2, 3, 1].find((kind) => names.some((name) => kinds[kind]!.includes(name))) ?? 0;
  return lossy({
    size: 2 + maxBytes,
    read(image, at) {
      const [kind = 0, count = 0, ...bytes] = image.subarray(at, at + 2 + maxBytes);
      const names = kinds[kind]?.decode(kind === 1 ? bytes.slice(0, count) : bytes);
      return names?.filter((name) => name !== undefined) ?? [];
    },
    write(image, at, names) {
      const kind = kindOf(names);
      const bytes = kinds[kind]?.encode(names) ?? [];
      if (bytes.length > maxBytes)
        throw new Error(`More keys at once than the controller can press: ${names}`);
      image.fill(0, at, at + 2 + maxBytes);
      if (bytes.length) image.set([kind, bytes.length, ...bytes], at);
    },
  });
}
