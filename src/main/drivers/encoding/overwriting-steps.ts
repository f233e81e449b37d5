import { isPlainObject, type PlainObject } from '#common/plain-data.ts';

/** The names of two keys. Any two would do. */
const [SOME_KEY, OTHER_KEY] = ['CRO', 'CIR'];
/** The members that list the names of up to three keys. The controller can hold keys even if the new list is empty. */
const KEY_LISTS = ['mapKeys', 'triggerKey'];
const FULL_KEY_LIST = [SOME_KEY, SOME_KEY, SOME_KEY];

/** Returns a copy in which every value is another valid one. See `overwritingSteps` for the purpose. */
function withOtherValues(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withOtherValues);
  if (isPlainObject(value)) {
    const otherMembers = Object.entries(value).map(([name, member]) => {
      const isEmptyKeyList = KEY_LISTS.includes(name) && Array.isArray(member) && member.length === 0;
      return [name, isEmptyKeyList ? FULL_KEY_LIST : withOtherValues(member)];
    });
    return Object.fromEntries(otherMembers);
  }
  // Null and undefined mean that the value isn't changed.
  if (value === null || value === undefined) return value;
  if (typeof value === 'boolean') return !value;
  // All fields accept 1 and 2, even where the pages don't offer them.
  if (typeof value === 'number') return value < 2 ? 2 : 1;
  // A text can be the name of a key, and then has to stay one.
  return value === SOME_KEY ? OTHER_KEY : SOME_KEY;
}

/**
 * Returns two changes that together write all values, even if they seem to be stored already: fields only write new
 * values, so the first change sets all of them to something else. Apply both before sending the bytes, as the
 * controller must not get the values of the first one.
 */
export const overwritingSteps = (
  changes: PlainObject,
): [otherValues: PlainObject, wantedValues: PlainObject] => [
  withOtherValues(changes) as PlainObject,
  changes,
];
