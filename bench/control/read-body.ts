import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { ControlError, type ControlRequest } from './route.ts';

/** Returns the value if it is valid, otherwise undefined. */
type Check<Value> = (value: unknown) => Value | undefined;
/** A text that says what the member must be, and the check for it. */
type Member<Value> = readonly [expected: string, check: Check<Value>];
type Members<Shape> = { [Name in keyof Shape]-?: Member<Exclude<Shape[Name], undefined>> };

export const text: Member<string> = ['a text', (value) => (typeof value === 'string' ? value : undefined)];
export const flag: Member<boolean> = [
  'true or false',
  (value) => (typeof value === 'boolean' ? value : undefined),
];

export const number = (minimum: number, maximum: number): Member<number> => [
  `a number from ${minimum} to ${maximum}`,
  (value) => (typeof value === 'number' && value >= minimum && value <= maximum ? value : undefined),
];

export const integer = (minimum: number, maximum: number): Member<number> => [
  `a whole number from ${minimum} to ${maximum}`,
  (value) => (Number.isInteger(value) ? number(minimum, maximum)[1](value) : undefined),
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

/** An object with any keys, whose values all have these members. */
export const recordOf = <Shape extends object>(members: Members<Shape>): Member<Record<string, Shape>> => [
  `a record of {${Object.keys(members).join(', ')}}`,
  (value) =>
    isRecord(value)
      ? Object.fromEntries(
          Object.entries(value).map(([key, entry]) => [
            key,
            readBody(entry as PlainRecord, members) as Shape,
          ]),
        )
      : undefined,
];

/** Checks the body of a request before anything is done. Throws if it has an unknown member or an invalid value. */
export function readBody<Shape extends object>(
  body: ControlRequest['body'],
  members: Members<Shape>,
): Partial<Shape> {
  const known = new Map(Object.entries<Member<unknown>>(members));
  const checked: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(body)) {
    const [expected, check] = known.get(name) ?? [];
    if (!check) throw new ControlError(400, `There is no ${name}, only ${[...known.keys()].join(', ')}`);
    checked[name] = check(value);
    if (checked[name] === undefined) throw new ControlError(400, `${name} must be ${expected}`);
  }
  return checked as Partial<Shape>;
}
