import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { type Field } from '../../drivers/encoding/fields.ts';
import { codeOf, kept } from './fields.ts';
import { heldKeyCodes, keyBits } from './key-codes.ts';

/** What a key can be mapped to, and how its codes are stored. The place in the list is the kind's number. */
interface Kind {
  /** One such name makes the mapping one of this kind. */
  has(name: string): boolean;
  encode(names: readonly string[]): number[];
  decode(codes: readonly number[]): (string | undefined)[];
}

const namesIn = (list: readonly string[], bits = 0): string[] => list.filter((_, bit) => (bits >> bit) & 1);
const bitsOf = (list: readonly string[], names: readonly string[]): number =>
  names.reduce((bits, name) => (list.includes(name) ? bits | (1 << list.indexOf(name)) : bits), 0);

/** 0 would be another key, so a name without a code has no place. */
const codesIn = (table: CodeTable, names: readonly string[]): number[] =>
  names.flatMap((name) => codeOf(table, name) ?? []);

const { modifiers, mouse, media } = keyBits;
const WHEEL_UP = 1;
const WHEEL_DOWN = 255;
const WHEEL_BOTH = 128;

const keyboard: Kind = {
  has: (name) => name.includes('KB_'),
  encode: (names) => [
    bitsOf(modifiers, names),
    ...codesIn(
      heldKeyCodes,
      names.filter((name) => !modifiers.includes(name)),
    ),
  ],
  decode: ([bits, ...codes]) => [
    ...namesIn(modifiers, bits),
    ...codes.filter(Boolean).map((code) => heldKeyCodes.name(code)),
  ],
};

const mice: Kind = {
  has: (name) => name.includes('MS_'),
  encode(names) {
    const isUp = names.includes('MS_WHEEL_UP');
    const isDown = names.includes('MS_WHEEL_DOWN');
    const wheel = isUp && isDown ? WHEEL_BOTH : isUp ? WHEEL_UP : isDown ? WHEEL_DOWN : 0;
    return [0, 0, wheel, bitsOf(mouse, names)];
  },
  decode: ([, , wheel = 0, bits]) => [
    ...([WHEEL_UP, WHEEL_BOTH].includes(wheel) ? ['MS_WHEEL_UP'] : []),
    ...([WHEEL_DOWN, WHEEL_BOTH].includes(wheel) ? ['MS_WHEEL_DOWN'] : []),
    ...namesIn(mouse, bits),
  ],
};

const mediaKeys: Kind = {
  has: (name) => media.includes(name),
  encode: (names) => [0, 0, 0, bitsOf(media, names)],
  decode: ([, , , bits]) => namesIn(media, bits),
};

const joystick = (table: CodeTable): Kind => ({
  has: (name) => !name.includes('_'),
  encode: (names) => codesIn(table, names),
  decode: (codes) => codes.map((code) => table.name(code)),
});

/**
 * The names behind a mapping's kind, count and codes. Without any, the key does nothing, or plays its macro.
 * Media keys are keys of a keyboard, too, so their kind comes before it.
 */
export function mappedKeys(table: CodeTable, room: number): Field<string[]> {
  const kinds = [undefined, joystick(table), keyboard, mice, mediaKeys];
  const kindOf = (names: readonly string[]): number =>
    [4, 2, 3, 1].find((kind) => names.some((name) => kinds[kind]!.has(name))) ?? 0;
  return kept({
    size: 2 + room,
    read(image, at) {
      const [kind = 0, count = 0, ...codes] = image.subarray(at, at + 2 + room);
      const names = kinds[kind]?.decode(kind === 1 ? codes.slice(0, count) : codes);
      return names?.filter((name) => name !== undefined) ?? [];
    },
    write(image, at, names) {
      const kind = kindOf(names);
      const codes = kinds[kind]?.encode(names) ?? [];
      if (codes.length > room) throw new Error(`More keys at once than the controller can press: ${names}`);
      image.fill(0, at, at + 2 + room);
      if (codes.length) image.set([kind, codes.length, ...codes], at);
    },
  });
}
