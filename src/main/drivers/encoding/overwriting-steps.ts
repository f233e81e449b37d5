import { isRecord, type PlainRecord } from '#common/plain-data.ts';

/** Returns a value of the same shape in which every number, boolean and text is another one. */
function differentFrom(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(differentFrom);
  if (isRecord(value))
    return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, differentFrom(member)]));
  if (typeof value === 'boolean') return !value;
  if (typeof value === 'number') return value < 2 ? 2 : 1;
  // A text can be the name of a key, so the other text has to be one, too.
  return value === 'CRO' ? 'CIR' : 'CRO';
}

/**
 * Returns two changes to write one after the other, which together overwrite all stored bytes of these settings. The
 * second one is the wanted change. On its own, it would skip values that already read as wanted, although their bytes
 * can hold more than the value. So the first one sets all of them to something else.
 */
export const overwritingSteps = (changes: PlainRecord): PlainRecord[] => [
  differentFrom(changes) as PlainRecord,
  changes,
];
