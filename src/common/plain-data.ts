export type PlainRecord = Record<string, unknown>;

/** True for {…}, false for lists, byte arrays, null and everything else. */
export const isRecord = (value: unknown): value is PlainRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !ArrayBuffer.isView(value);

/** `__proto__` in outside data would change every object instead of one. */
export const isSafeKey = (key: string): boolean => key !== '__proto__';

/**
 * Merges the source into the target in place: records field by field, everything else, lists too, whole.
 * A null counts as a record without fields, so it never clears a stored value.
 */
export function deepAssign(target: PlainRecord, source: PlainRecord | null | undefined): PlainRecord {
  for (const key of Object.keys(source ?? {}).filter(isSafeKey)) {
    const value = source![key];
    if (value !== null && !isRecord(value)) {
      target[key] = value;
      continue;
    }
    const held = target[key];
    if (isRecord(held)) deepAssign(held, value);
    else if (value || held === undefined || held === null) target[key] = deepAssign({}, value);
  }
  return target;
}

export const deepCopyObject = (source: PlainRecord, target: PlainRecord): void =>
  void deepAssign(target, source);

/** Of each member that differs, what it was and what it is; of records, only their members that differ. */
export function diff(before: PlainRecord, after: PlainRecord): PlainRecord {
  const changes: PlainRecord = {};
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)].filter(isSafeKey))) {
    const [old, now] = [before[name], after[name]];
    if (isRecord(old) && isRecord(now)) {
      const inner = diff(old, now);
      if (Object.keys(inner).length) changes[name] = inner;
    } else if (JSON.stringify(old) !== JSON.stringify(now))
      changes[name] = { ...(name in before && { old }), ...(name in after && { new: now }) };
  }
  return changes;
}

/** The first key that holds the value; names numeric codes in the log. */
export const getEnumName = (table: PlainRecord, value: unknown): string | undefined =>
  Object.keys(table).find((key) => table[key] === value);
