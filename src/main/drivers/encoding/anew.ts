import { isRecord, type PlainRecord } from '#common/plain-data.ts';

function otherThan(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(otherThan);
  if (isRecord(value))
    return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, otherThan(inner)]));
  if (typeof value === 'boolean') return !value;
  if (typeof value === 'number') return value < 2 ? 2 : 1;
  return value === 'CRO' ? 'CIR' : 'CRO';
}

/**
 * What reads as it is to be stays in an image, also where it is finer than its value, or something that no page knows.
 * So these changes, made one after the other, first set all to something else, and leave nothing of what was there.
 */
export const anew = (changes: PlainRecord): PlainRecord[] => [otherThan(changes) as PlainRecord, changes];
