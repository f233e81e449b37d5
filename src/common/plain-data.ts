export type PlainObject = Record<string, unknown>;

/** True for objects except null, lists and byte arrays. Instances of classes, such as dates, count as plain, too. */
export const isPlainObject = (value: unknown): value is PlainObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !ArrayBuffer.isView(value);

/**
 * False for `__proto__`. This member is the prototype that all objects share, so merging a pasted text that has such a
 * member could change every object of the program.
 */
export const isSafeKey = (key: string): boolean => key !== '__proto__';

/**
 * Merges the source into the target itself, and returns the target. Inner objects are merged, too. Other values, such
 * as lists, replace those of the target.
 */
export function deepAssign(target: PlainObject, source: PlainObject | null | undefined): PlainObject {
  for (const [key, newValue] of Object.entries(source ?? {})) {
    if (!isSafeKey(key)) continue;
    // Null counts as an empty object. So it can't clear a value, and only fills a gap in the target.
    if (newValue === null) target[key] ??= {};
    else if (!isPlainObject(newValue)) target[key] = newValue;
    else if (isPlainObject(target[key])) deepAssign(target[key], newValue);
    // The target gets a copy. Otherwise, the next merge into the target would also change the source.
    else target[key] = deepAssign({}, newValue);
  }
  return target;
}

/** Like `deepAssign`, but with the parameters swapped. */
export function deepCopyObject(source: PlainObject, target: PlainObject): void {
  deepAssign(target, source);
}

/**
 * Compares two objects, and returns the members that differ, each as `{ old, new }`. Inner objects are compared member
 * by member, so the result is nested like them. An added member has no `old`, and a removed one no `new`.
 */
export function diff(before: PlainObject, after: PlainObject): PlainObject {
  const changes: PlainObject = {};
  const names = new Set([...Object.keys(before), ...Object.keys(after)].filter(isSafeKey));
  for (const name of names) {
    const oldValue = before[name];
    const newValue = after[name];
    if (isPlainObject(oldValue) && isPlainObject(newValue)) {
      const innerChanges = diff(oldValue, newValue);
      if (Object.keys(innerChanges).length) changes[name] = innerChanges;
    } else if (JSON.stringify(oldValue) !== JSON.stringify(newValue)) {
      const change: PlainObject = {};
      if (name in before) change.old = oldValue;
      if (name in after) change.new = newValue;
      changes[name] = change;
    }
  }
  return changes;
}

/** Finds the name of a code in a table of named codes, for the log. */
export const getEnumName = (table: PlainObject, value: unknown): string | undefined =>
  Object.keys(table).find((key) => table[key] === value);
