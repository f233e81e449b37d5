import { isBitSet, setBit } from '#common/bytes.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import type { Field } from '../../drivers/encoding/fields.ts';
import { findCodeOrWarn, writeOnlyIfChanged } from './fields.ts';
import { keyboardAndWheelCodes, keysByBit } from './key-codes.ts';

/** A kind of keys that a key can be mapped to, such as those of a keyboard. */
interface KeyKind {
  /** The controller's number for this kind. 0 means that the key isn't mapped. */
  id: number;
  includes: (name: string) => boolean;
  encode: (names: readonly string[]) => number[];
  /**
   * Returns the keys' names, and undefined for unknown codes. `count` is the number of bytes that `encode` has
   * returned. All further bytes are 0.
   */
  decode: (bytes: readonly number[], count: number) => (string | undefined)[];
}

/** Returns the names whose bits are set, the lowest bit first: with ['A', 'B', 'C'], the byte 5 stands for A and C. */
function namesOfBits(namesByBit: readonly string[], bits = 0): string[] {
  return namesByBit.filter((_, bit) => isBitSet(bits, bit));
}

/** Returns a byte in which the bit of each name is set: its index in `namesByBit`. Names without a bit are left out. */
function bitsOfNames(namesByBit: readonly string[], names: readonly string[]): number {
  let byte = 0;
  for (const name of names) {
    const bit = namesByBit.indexOf(name);
    if (bit !== -1) byte = setBit(byte, bit);
  }
  return byte;
}

/** Returns the codes of keys. Keys without a code are left out, as a 0 in their place would stand for another key. */
function codesOfNames(table: CodeTable, names: readonly string[]): number[] {
  return names.map((name) => findCodeOrWarn(table, name)).filter((code) => code !== undefined);
}

const { modifiers, mouseButtons, mediaKeys } = keysByBit;

const keyboardKind: KeyKind = {
  id: 2,
  includes: (name) => name.includes('KB_'),
  /** A byte with the bits of the modifiers, such as Ctrl, comes before the codes of the other keys. */
  encode(names) {
    const otherKeys = names.filter((name) => !modifiers.includes(name));
    return [bitsOfNames(modifiers, names), ...codesOfNames(keyboardAndWheelCodes, otherKeys)];
  },
  decode([modifierBits, ...codes]) {
    const usedCodes = codes.filter((code) => code !== 0);
    const otherKeys = usedCodes.map((code) => keyboardAndWheelCodes.name(code));
    return [...namesOfBits(modifiers, modifierBits), ...otherKeys];
  },
};

/** How a turn of the mouse wheel is stored. */
const WHEEL_UP = 1;
const WHEEL_DOWN = 255;
const WHEEL_BOTH = 128;

function wheelByte(names: readonly string[]): number {
  const turnsUp = names.includes('MS_WHEEL_UP');
  const turnsDown = names.includes('MS_WHEEL_DOWN');
  if (turnsUp && turnsDown) return WHEEL_BOTH;
  if (turnsUp) return WHEEL_UP;
  return turnsDown ? WHEEL_DOWN : 0;
}

const mouseKind: KeyKind = {
  id: 3,
  includes: (name) => name.includes('MS_'),
  // The first two bytes are unused.
  encode: (names) => [0, 0, wheelByte(names), bitsOfNames(mouseButtons, names)],
  decode([, , wheel, buttonBits]) {
    const wheelNames: string[] = [];
    if (wheel === WHEEL_UP || wheel === WHEEL_BOTH) wheelNames.push('MS_WHEEL_UP');
    if (wheel === WHEEL_DOWN || wheel === WHEEL_BOTH) wheelNames.push('MS_WHEEL_DOWN');
    return [...wheelNames, ...namesOfBits(mouseButtons, buttonBits)];
  },
};

/** Media keys, such as "louder". Three unused bytes come before the byte with the keys' bits. */
const mediaKind: KeyKind = {
  id: 4,
  includes: (name) => mediaKeys.includes(name),
  encode: (names) => [0, 0, 0, bitsOfNames(mediaKeys, names)],
  decode: ([, , , bits]) => namesOfBits(mediaKeys, bits),
};

const controllerKind = (table: CodeTable): KeyKind => ({
  id: 1,
  includes: (name) => !name.includes('_'),
  encode: (names) => codesOfNames(table, names),
  // As 0 is also the code of a key, only `count` tells which bytes are codes.
  decode: (codes, count) => codes.slice(0, count).map((code) => table.name(code)),
});

/**
 * Converts the keys to which a key is mapped. Stored are their kind, the number of the bytes that follow, and these
 * bytes. An empty list means that the key isn't mapped.
 */
export function mappedKeysField(table: CodeTable, maxBytes: number): Field<string[]> {
  const size = 2 + maxBytes;
  // `write` takes the first kind that includes one of the keys. The keyboard also includes media keys such as
  // KB_NUM_MUTE, so the media kind must come before it.
  const kinds = [mediaKind, keyboardKind, mouseKind, controllerKind(table)];
  return writeOnlyIfChanged({
    size,
    read(bytes, offset) {
      const [kindId, byteCount = 0, ...keyBytes] = bytes.subarray(offset, offset + size);
      const kind = kinds.find(({ id }) => id === kindId);
      const names = kind?.decode(keyBytes, byteCount) ?? [];
      return names.filter((name) => name !== undefined);
    },
    write(bytes, offset, names) {
      // Only one kind can be stored. `encode` leaves out the keys that this kind doesn't have.
      const kind = kinds.find(({ includes }) => names.some(includes));
      const keyBytes = kind?.encode(names) ?? [];
      if (keyBytes.length > maxBytes)
        throw new Error(`More keys at once than the controller can press: ${names}`);
      bytes.fill(0, offset, offset + size);
      if (kind && keyBytes.length) bytes.set([kind.id, keyBytes.length, ...keyBytes], offset);
    },
  });
}
