import { isRecord, type PlainRecord } from '#common/plain-data.ts';

/** Returns a value of the same shape in which every part is different. */
function differentFrom(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(differentFrom);
  if (isRecord(value))
    return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, differentFrom(inner)]));
  if (typeof value === 'boolean') return !value;
  if (typeof value === 'number') return value < 2 ? 2 : 1;
  return value === 'CRO' ? 'CIR' : 'CRO';
}

/**
 * Splits changes into two steps that overwrite all stored bytes of these settings. Bytes whose value already reads as
 * wanted aren't written, although they can hold more than that value. So the first step sets everything to something
 * else, and the second one sets the wanted values.
 */
export const overwritingSteps = (changes: PlainRecord): PlainRecord[] => [
  differentFrom(changes) as PlainRecord,
  changes,
];
