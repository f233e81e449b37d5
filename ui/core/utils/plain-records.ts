import { toRaw } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';

/** Changes to a value: records may lack fields at any depth, lists must be complete. */
export type Changes<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { readonly [Name in keyof Value]?: Changes<Value[Name]> }
    : Value;

/** The paths of all fields in a record, at any depth, such as "Sticks.Left". */
export type PathIn<Value> = Value extends readonly unknown[]
  ? never
  : Value extends object
    ? {
        [Name in keyof Value & string]-?: Name | `${Name}.${PathIn<Value[Name]>}`;
      }[keyof Value & string]
    : never;

export const mapFields = <From, To>(
  record: Readonly<Record<string, From>>,
  change: (value: From, name: string) => To,
): Record<string, To> =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]));

export const valueAt = (record: unknown, path: string): unknown =>
  path.split('.').reduce((value, name) => (isRecord(value) ? value[name] : undefined), record);

/** A record with only this value in it: "Sticks.Left" gives `{ Sticks: { Left: value } }`. Empty if it is undefined. */
export const recordWith = (path: string, value: unknown): PlainRecord =>
  value === undefined
    ? {}
    : (path.split('.').reduceRight((inner, name) => ({ [name]: inner }), value) as PlainRecord);

/** What could not be read from a controller is stored as undefined, as null or as a record without fields. */
export const isAbsent = (value: unknown): boolean =>
  value === undefined || value === null || (isRecord(value) && !Object.keys(value).length);

/**
 * Returns the value with changes applied: records are merged field by field, everything else is replaced. Absent
 * changes leave the value as it is.
 */
export function applyChanges(value: unknown, changes: unknown): unknown {
  if (isAbsent(changes)) return value;
  if (!isRecord(changes)) return toRaw(changes);
  const result: PlainRecord = isRecord(value) ? { ...value } : {};
  for (const name of Object.keys(changes))
    if (!isAbsent(changes[name])) result[name] = applyChanges(result[name], changes[name]);
  return result;
}

/** Compares records and lists by their contents. */
export function isSame(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const names = Object.keys(a);
  return (
    Array.isArray(a) === Array.isArray(b) &&
    names.length === Object.keys(b).length &&
    names.every((name) => isSame((a as PlainRecord)[name], (b as PlainRecord)[name]))
  );
}

/** Reduces changes to those that differ from the value, as `applyChanges` would apply them; undefined if none do. */
export function difference(value: unknown, changes: unknown): unknown {
  if (isAbsent(changes)) return undefined;
  if (!isRecord(changes)) return isSame(value, changes) ? undefined : changes;
  const fields = Object.keys(changes)
    .map((name) => [name, difference(isRecord(value) ? value[name] : undefined, changes[name])] as const)
    .filter(([, change]) => change !== undefined);
  return fields.length ? Object.fromEntries(fields) : undefined;
}
