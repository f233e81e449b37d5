import { isBitSet, setBit } from '#common/bytes.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import type { Field } from '../../drivers/encoding/fields.ts';
import { codeOf, writeOnlyIfChanged } from './fields.ts';
import { heldKeyCodes, keyBits } from './key-codes.ts';

/** A kind of keys that a key can be mapped to, and how these are stored as bytes. */
interface KeyKind {
  /** Whether a key is of this kind, by its name. */
  includes(name: string): boolean;
  encode(names: readonly string[]): number[];
  decode(bytes: readonly number[]): (string | undefined)[];
}

/** The names whose bits are set. The first name stands for the lowest bit: with ['A', 'B', 'C'], 5 is A and C. */
const namesOfBits = (allNames: readonly string[], bits = 0): string[] =>
  allNames.filter((_, index) => isBitSet(bits, index));

/** The opposite of `namesOfBits`. Names that have no bit are left out. */
function bitsOfNames(allNames: readonly string[], names: readonly string[]): number {
  let bits = 0;
  for (const name of names) if (allNames.includes(name)) bits = setBit(bits, allNames.indexOf(name));
  return bits;
}

/** Leaves out names without a code, as 0 would be another key. */
const codesOfNames = (table: CodeTable, names: readonly string[]): number[] =>
  names.flatMap((name) => codeOf(table, name) ?? []);

const { modifiers, mouse, media } = keyBits;

/** Stored as a byte with the bits of the modifiers, such as Ctrl, and the codes of the other keys. */
const keyboard: KeyKind = {
  includes: (name) => name.includes('KB_'),
  encode(names) {
    const otherKeys = names.filter((name) => !modifiers.includes(name));
    return [bitsOfNames(modifiers, names), ...codesOfNames(heldKeyCodes, otherKeys)];
  },
  decode([modifierBits, ...codes]) {
    const otherKeys = codes.filter(Boolean).map((code) => heldKeyCodes.name(code));
    return [...namesOfBits(modifiers, modifierBits), ...otherKeys];
  },
};

/** How the mouse wheel is stored: turned up, down, or both. */
const WHEEL_UP = 1;
const WHEEL_DOWN = 255;
const WHEEL_BOTH = 128;

/** Stored as two unused bytes, the mouse wheel, and the bits of the buttons. */
const mouseKeys: KeyKind = {
  includes: (name) => name.includes('MS_'),
  encode(names) {
    const isUp = names.includes('MS_WHEEL_UP');
    const isDown = names.includes('MS_WHEEL_DOWN');
    let wheel = 0;
    if (isUp) wheel = WHEEL_UP;
    if (isDown) wheel = isUp ? WHEEL_BOTH : WHEEL_DOWN;
    return [0, 0, wheel, bitsOfNames(mouse, names)];
  },
  decode([, , wheel, buttonBits]) {
    const wheelNames: string[] = [];
    if (wheel === WHEEL_UP || wheel === WHEEL_BOTH) wheelNames.push('MS_WHEEL_UP');
    if (wheel === WHEEL_DOWN || wheel === WHEEL_BOTH) wheelNames.push('MS_WHEEL_DOWN');
    return [...wheelNames, ...namesOfBits(mouse, buttonBits)];
  },
};

/** Stored as three unused bytes and the bits of the keys. */
const mediaKeys: KeyKind = {
  includes: (name) => media.includes(name),
  encode: (names) => [0, 0, 0, bitsOfNames(media, names)],
  decode: ([, , , bits]) => namesOfBits(media, bits),
};

/** The controller's own keys, each stored as its code. */
const controllerKeys = (table: CodeTable): KeyKind => ({
  includes: (name) => !name.includes('_'),
  encode: (names) => codesOfNames(table, names),
  decode: (codes) => codes.map((code) => table.name(code)),
});

/** The numbers that the controller stores for the kinds of keys. */
const NO_KEYS = 0;
const CONTROLLER = 1;
const KEYBOARD = 2;
const MOUSE = 3;
const MEDIA = 4;

/**
 * The names of the keys that a key is mapped to. Stored as the number of their kind, the count of bytes, and
 * `maxBytes` bytes for the keys. Without any names, the key does nothing, or plays its macro.
 */
export function mappedKeys(table: CodeTable, maxBytes: number): Field<string[]> {
  const size = 2 + maxBytes;
  const kinds: Record<number, KeyKind> = {
    [CONTROLLER]: controllerKeys(table),
    [KEYBOARD]: keyboard,
    [MOUSE]: mouseKeys,
    [MEDIA]: mediaKeys,
  };
  // Media keys are also keys of a keyboard, so their kind is tried first.
  const kindOf = (names: readonly string[]): number =>
    [MEDIA, KEYBOARD, MOUSE, CONTROLLER].find((kind) => names.some((name) => kinds[kind]!.includes(name))) ??
    NO_KEYS;
  return writeOnlyIfChanged({
    size,
    read(bytes, offset) {
      const [kind = NO_KEYS, count = 0, ...keyBytes] = bytes.subarray(offset, offset + size);
      // 0 is the code of a controller's key, so only the count tells how many of these there are.
      const usedBytes = kind === CONTROLLER ? keyBytes.slice(0, count) : keyBytes;
      const names = kinds[kind]?.decode(usedBytes) ?? [];
      return names.filter((name) => name !== undefined);
    },
    write(bytes, offset, names) {
      const kind = kindOf(names);
      const keyBytes = kinds[kind]?.encode(names) ?? [];
      if (keyBytes.length > maxBytes)
        throw new Error(`More keys at once than the controller can press: ${names}`);
      bytes.fill(0, offset, offset + size);
      if (keyBytes.length) bytes.set([kind, keyBytes.length, ...keyBytes], offset);
    },
  });
}
