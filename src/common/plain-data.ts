export type PlainRecord = Record<string, unknown>;

/** True for {…}, false for lists, null and everything else. */
export const isRecord = (value: unknown): value is PlainRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** `__proto__` in outside data would change every object instead of one. */
const isSafeKey = (key: string): boolean => key !== '__proto__';

/**
 * Merges the source into the target in place: records field by field, everything else, lists too, whole.
 * A null counts as a record without fields, so it never clears a stored value.
 */
export function deepAssign(target: PlainRecord, source: PlainRecord | null | undefined): void {
  for (const [key, value] of Object.entries(source ?? {})) {
    if (!isSafeKey(key)) continue;
    if (typeof value !== 'object' || Array.isArray(value)) {
      target[key] = value;
      continue;
    }
    const held = target[key];
    if (value === null && held !== undefined && held !== null) continue;
    const record = isRecord(held) ? held : {};
    target[key] = record;
    deepAssign(record, value as PlainRecord | null);
  }
}
