import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { ControlError, type ControlRequest } from './route.ts';

/** Returns the value when it fits, or undefined. */
type Check<Value> = (value: unknown) => Value | undefined;
/** What a member must be, in words, and the check for it. */
type Member<Value> = readonly [expected: string, check: Check<Value>];
type Members<Shape> = { [Name in keyof Shape]-?: Member<Exclude<Shape[Name], undefined>> };

export const text: Member<string> = ['a text', (value) => (typeof value === 'string' ? value : undefined)];
export const flag: Member<boolean> = [
  'true or false',
  (value) => (typeof value === 'boolean' ? value : undefined),
];

export const number = (least: number, most: number): Member<number> => [
  `a number from ${least} to ${most}`,
  (value) => (typeof value === 'number' && value >= least && value <= most ? value : undefined),
];

export const integer = (least: number, most: number): Member<number> => [
  `a whole number from ${least} to ${most}`,
  (value) => (Number.isInteger(value) ? number(least, most)[1](value) : undefined),
];

export const wordOf = (words: readonly string[]): Member<string> => [
  `one of ${words.join(', ')}`,
  (value) => words.find((word) => word === value),
];

export const listOf = (words: readonly string[]): Member<string[]> => [
  `a list of ${words.join(', ')}`,
  (value) => (Array.isArray(value) && value.every((word) => words.includes(word)) ? value : undefined),
];

export const hex: Member<Buffer> = [
  'bytes as hexadecimal text',
  (value) =>
    typeof value === 'string' && /^([0-9a-f]{2})+$/i.test(value) ? Buffer.from(value, 'hex') : undefined,
];

/** A record with any names, whose values all have these members. */
export const recordOf = <Shape extends object>(members: Members<Shape>): Member<Record<string, Shape>> => [
  `a record of {${Object.keys(members).join(', ')}}`,
  (value) =>
    isRecord(value)
      ? Object.fromEntries(
          Object.entries(value).map(([name, one]) => [name, readBody(one as PlainRecord, members) as Shape]),
        )
      : undefined,
];

/** The members that the body has. Refuses others, and values that don't fit, before anything is done. */
export function readBody<Shape extends object>(
  body: ControlRequest['body'],
  members: Members<Shape>,
): Partial<Shape> {
  const known = new Map(Object.entries<Member<unknown>>(members));
  const read: Record<string, unknown> = {};
  for (const [name, given] of Object.entries(body)) {
    const [expected, check] = known.get(name) ?? [];
    if (!check) throw new ControlError(400, `There is no ${name}, only ${[...known.keys()].join(', ')}`);
    read[name] = check(given);
    if (read[name] === undefined) throw new ControlError(400, `${name} must be ${expected}`);
  }
  return read as Partial<Shape>;
}
