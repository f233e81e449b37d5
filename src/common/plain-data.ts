export type PlainRecord = Record<string, unknown>;

/** True for {…}, false for lists, byte arrays, null and everything else. */
export const isRecord = (value: unknown): value is PlainRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !ArrayBuffer.isView(value);

/** False for `__proto__`: merged from outside data, it would change all objects of the program. */
export const isSafeKey = (key: string): boolean => key !== '__proto__';

/**
 * Merges the source into the target, in place. Records are merged field by field; everything else, lists included, is
 * replaced. A null in the source counts as an empty record, so it never clears a value of the target.
 */
export function deepAssign(target: PlainRecord, source: PlainRecord | null | undefined): PlainRecord {
  for (const key of Object.keys(source ?? {}).filter(isSafeKey)) {
    const value = source![key];
    if (value !== null && !isRecord(value)) {
      target[key] = value;
      continue;
    }
    const existing = target[key];
    if (isRecord(existing)) deepAssign(existing, value);
    else if (value || existing === undefined || existing === null) target[key] = deepAssign({}, value);
  }
  return target;
}

export const deepCopyObject = (source: PlainRecord, target: PlainRecord): void =>
  void deepAssign(target, source);

/**
 * Lists the members that differ, each as `{ old, new }`. Of a member that is a record in both, it lists only the inner
 * differences.
 */
export function diff(before: PlainRecord, after: PlainRecord): PlainRecord {
  const changes: PlainRecord = {};
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)].filter(isSafeKey))) {
    const [oldValue, newValue] = [before[name], after[name]];
    if (isRecord(oldValue) && isRecord(newValue)) {
      const innerChanges = diff(oldValue, newValue);
      if (Object.keys(innerChanges).length) changes[name] = innerChanges;
    } else if (JSON.stringify(oldValue) !== JSON.stringify(newValue))
      changes[name] = { ...(name in before && { old: oldValue }), ...(name in after && { new: newValue }) };
  }
  return changes;
}

/** The first key of the table that has this value. Names numeric codes in the log. */
export const getEnumName = (table: PlainRecord, value: unknown): string | undefined =>
  Object.keys(table).find((key) => table[key] === value);
