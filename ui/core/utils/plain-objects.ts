import { toRaw } from 'vue';
import { isPlainObject, type PlainObject } from '#common/plain-data.ts';

/** Changes to a value. Objects can lack the properties that don't change, at any depth. Lists must be complete. */
export type Changes<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { readonly [Name in keyof Value]?: Changes<Value[Name]> }
    : Value;

/** The paths of all properties, at any depth, such as "Sticks.Left". */
export type PathIn<Value> = Value extends readonly unknown[]
  ? never
  : Value extends object
    ? {
        [Name in keyof Value & string]-?: Name | `${Name}.${PathIn<Value[Name]>}`;
      }[keyof Value & string]
    : never;

export const mapValues = <From, To>(
  object: Readonly<Record<string, From>>,
  change: (value: From, name: string) => To,
): Record<string, To> =>
  Object.fromEntries(Object.entries(object).map(([name, value]) => [name, change(value, name)]));

/** Returns a value inside an object, or undefined. The path is a text such as "Sticks.Left". */
export const valueAt = (object: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => (isPlainObject(value) ? value[name] : undefined), object);

/** `nestedObject('Sticks.Left', 1)` is `{ Sticks: { Left: 1 } }`. For the value undefined, the result is empty. */
export function nestedObject(path: string, value: unknown): PlainObject {
  if (value === undefined) return {};
  const names = path.split('.');
  return names.reduceRight((inner, name) => ({ [name]: inner }), value) as PlainObject;
}

/** True for what the controller has not reported (null or an empty object), or doesn't have at all (undefined). */
export const isAbsent = (value: unknown): boolean =>
  value === undefined || value === null || (isPlainObject(value) && !Object.keys(value).length);

/**
 * Returns the value with the changes, and leaves both as they are. Objects are merged, and everything else is replaced.
 * Undefined, null and empty objects in the changes are skipped, so no change can empty or remove a property.
 */
export function applyChanges(value: unknown, changes: unknown): unknown {
  if (isAbsent(changes)) return value;
  // Lists are replaced as a whole. If the new one is a proxy of Vue's, the result holds the real list.
  if (!isPlainObject(changes)) return toRaw(changes);
  const result: PlainObject = isPlainObject(value) ? { ...value } : {};
  for (const name of Object.keys(changes)) {
    // Without this check, a skipped change would add an undefined property.
    if (!isAbsent(changes[name])) result[name] = applyChanges(result[name], changes[name]);
  }
  return result;
}

/** Objects and lists are compared by their contents. */
export function isSame(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const names = Object.keys(a);
  return (
    Array.isArray(a) === Array.isArray(b) &&
    names.length === Object.keys(b).length &&
    names.every(
      (name) => Object.hasOwn(b, name) && isSame((a as PlainObject)[name], (b as PlainObject)[name]),
    )
  );
}

/** Returns only the real changes: for `{ x: 1, y: 2 }` and the changes `{ x: 1, y: 3 }`, these are `{ y: 3 }`. */
export function difference(value: unknown, changes: unknown): unknown {
  if (isAbsent(changes)) return undefined;
  if (!isPlainObject(changes)) return isSame(value, changes) ? undefined : changes;
  const realChanges: [name: string, change: unknown][] = [];
  for (const name of Object.keys(changes)) {
    const oldValue = isPlainObject(value) ? value[name] : undefined;
    const change = difference(oldValue, changes[name]);
    if (change !== undefined) realChanges.push([name, change]);
  }
  return realChanges.length ? Object.fromEntries(realChanges) : undefined;
}
