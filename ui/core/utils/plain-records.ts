import { toRaw } from 'vue';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';

/** Any part of a value. Lists count as whole. */
export type Changes<Value> = Value extends readonly unknown[]
  ? Value
  : Value extends object
    ? { readonly [Name in keyof Value]?: Changes<Value[Name]> }
    : Value;

/** The ways to all that a record holds, such as "Sticks.Left". */
export type WayIn<Value> = Value extends readonly unknown[]
  ? never
  : Value extends object
    ? {
        [Name in keyof Value & string]-?: Name | `${Name}.${WayIn<Value[Name]>}`;
      }[keyof Value & string]
    : never;

export const mapFields = <From, To>(
  record: Readonly<Record<string, From>>,
  change: (value: From, name: string) => To,
): Record<string, To> =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]));

export const valueAt = (value: unknown, way: string): unknown =>
  way.split('.').reduce((held, name) => (isRecord(held) ? held[name] : undefined), value);

/** The value inside a record for each name of its way; an empty record without one. */
export const placedAt = (way: string, value: unknown): PlainRecord =>
  value === undefined
    ? {}
    : (way.split('.').reduceRight((inner, name) => ({ [name]: inner }), value) as PlainRecord);

/** Also null and a record without fields stand for what could not be read. */
export const isAbsent = (value: unknown): boolean =>
  value === undefined || value === null || (isRecord(value) && !Object.keys(value).length);

/** Lays one value over another: records field by field, everything else whole. What is absent covers nothing. */
export function merged(value: unknown, over: unknown): unknown {
  if (isAbsent(over)) return value;
  if (!isRecord(over)) return toRaw(over);
  const result: PlainRecord = isRecord(value) ? { ...value } : {};
  for (const name of Object.keys(over))
    if (!isAbsent(over[name])) result[name] = merged(result[name], over[name]);
  return result;
}

export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const names = Object.keys(one);
  return (
    Array.isArray(one) === Array.isArray(other) &&
    names.length === Object.keys(other).length &&
    names.every((name) => isSame((one as PlainRecord)[name], (other as PlainRecord)[name]))
  );
}

/** What laying the second over the first would change; undefined when that is nothing. */
export function difference(value: unknown, over: unknown): unknown {
  if (isAbsent(over)) return undefined;
  if (!isRecord(over)) return isSame(value, over) ? undefined : over;
  const fields = Object.keys(over)
    .map((name) => [name, difference(isRecord(value) ? value[name] : undefined, over[name])] as const)
    .filter(([, change]) => change !== undefined);
  return fields.length ? Object.fromEntries(fields) : undefined;
}
