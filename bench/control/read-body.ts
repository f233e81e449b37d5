import { isPlainObject, type PlainObject } from '#common/plain-data.ts';
import { ControlError, type ControlRequest } from './route.ts';

/** The values that a member of a request's body can have. */
export interface BodyMember<Value> {
  /** Completes the error message "NAME must be …". */
  expected: string;
  /** Returns the checked value. Undefined if the value is wrong. */
  read(value: unknown): Value | undefined;
}
/** The members that a body can have. `Shape` is the type of the checked body. */
type BodyMembers<Shape> = { [Name in keyof Shape]-?: BodyMember<Exclude<Shape[Name], undefined>> };

export const text: BodyMember<string> = {
  expected: 'a text',
  read: (value) => (typeof value === 'string' ? value : undefined),
};
export const flag: BodyMember<boolean> = {
  expected: 'true or false',
  read: (value) => (typeof value === 'boolean' ? value : undefined),
};

export const number = (minimum: number, maximum: number): BodyMember<number> => ({
  expected: `a number from ${minimum} to ${maximum}`,
  read: (value) => (typeof value === 'number' && value >= minimum && value <= maximum ? value : undefined),
});

export const integer = (minimum: number, maximum: number): BodyMember<number> => ({
  expected: `a whole number from ${minimum} to ${maximum}`,
  read: (value) => (Number.isInteger(value) ? number(minimum, maximum).read(value) : undefined),
});

export const wordOf = (words: readonly string[]): BodyMember<string> => ({
  expected: `one of ${words.join(', ')}`,
  read: (value) => words.find((word) => word === value),
});

export const listOf = (words: readonly string[]): BodyMember<string[]> => ({
  expected: `a list of ${words.join(', ')}`,
  read: (value) => (Array.isArray(value) && value.every((word) => words.includes(word)) ? value : undefined),
});

export const hex: BodyMember<Buffer> = {
  expected: 'bytes as hexadecimal text',
  read: (value) =>
    typeof value === 'string' && /^([0-9a-f]{2})+$/i.test(value) ? Buffer.from(value, 'hex') : undefined,
};

/** An object with any keys, such as the faults by the commands' names. Each value is an object with these members. */
export const objectOf = <Shape extends object>(
  members: BodyMembers<Shape>,
): BodyMember<Record<string, Shape>> => ({
  expected: `a record of {${Object.keys(members).join(', ')}}`,
  read(value) {
    if (!isPlainObject(value) || !Object.values(value).every(isPlainObject)) return undefined;
    const result: Record<string, Shape> = {};
    // If one of the members is wrong, `readBody` throws an error that names it.
    for (const [key, entry] of Object.entries(value))
      result[key] = readBody(entry as PlainObject, members) as Shape;
    return result;
  },
});

/** Returns the body of a request after checking it. Any member can be missing. Throws if one is unknown or wrong. */
export function readBody<Shape extends object>(
  body: ControlRequest['body'],
  members: BodyMembers<Shape>,
): Partial<Shape> {
  // In a plain object, names such as "constructor" would also be found.
  const membersByName = new Map(Object.entries<BodyMember<unknown>>(members));
  const checkedBody: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(body)) {
    const member = membersByName.get(name);
    if (!member)
      throw new ControlError(400, `There is no ${name}, only ${[...membersByName.keys()].join(', ')}`);
    const checkedValue = member.read(value);
    if (checkedValue === undefined) throw new ControlError(400, `${name} must be ${member.expected}`);
    checkedBody[name] = checkedValue;
  }
  return checkedBody as Partial<Shape>;
}
