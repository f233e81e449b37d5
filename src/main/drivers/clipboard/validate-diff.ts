import { isPlainObject, type PlainObject } from '#common/plain-data.ts';
import type { ClipboardErrorCode } from './clipboard-failure.ts';
import { kindOf } from './profile-diff.ts';

/** The first member of a diff that the default profile doesn't allow. */
interface Mismatch {
  valid: false;
  errorCode: ClipboardErrorCode;
  /** The path of the member, such as "Sticks.Left". */
  path: string;
}

const mismatch = (errorCode: ClipboardErrorCode, ...path: string[]): Mismatch => ({
  valid: false,
  errorCode,
  path: path.join('.'),
});

/** True if a value may replace `baseValue`. Null may replace a text, number or boolean, and the other way round. */
function isSameKind(baseValue: unknown, value: unknown): boolean {
  const [baseKind, kind] = [kindOf(baseValue), kindOf(value)];
  if (baseKind === kind) return true;
  const isAnyNested = [baseKind, kind].some((name) => name === 'plain object' || name === 'list');
  return !isAnyNested && (baseValue === null || value === null);
}

/** Returns the first member of the diff that `base` lacks or has with another kind of value. */
function findMismatch(base: PlainObject, diff: PlainObject, path: readonly string[]): Mismatch | undefined {
  for (const [name, value] of Object.entries(diff)) {
    const memberPath = [...path, name];
    if (!Object.hasOwn(base, name)) return mismatch('DiffUnknownField', ...memberPath);
    const baseValue = base[name];
    if (!isSameKind(baseValue, value)) return mismatch('DiffTypeMismatch', ...memberPath);
    if (!isPlainObject(baseValue)) continue;
    const innerMismatch = findMismatch(baseValue, value as PlainObject, memberPath);
    if (innerMismatch) return innerMismatch;
  }
  return undefined;
}

/**
 * Checks that the diff only has members of `base`, with the same kinds of values. At its top level, the diff may also
 * have the members in `allowRootExtraKeys`. Pasting is less strict: it drops unknown members.
 */
export function validateDiffStrict(
  base: PlainObject,
  diff: unknown,
  { allowRootExtraKeys = [] }: { allowRootExtraKeys?: readonly string[] } = {},
): { valid: true } | Mismatch {
  if (!isPlainObject(diff)) return mismatch('DiffTypeInvalid');
  const isAllowedExtra = (name: string): boolean =>
    allowRootExtraKeys.includes(name) && !Object.hasOwn(base, name);
  const membersToCheck = Object.entries(diff).filter(([name]) => !isAllowedExtra(name));
  return findMismatch(base, Object.fromEntries(membersToCheck), []) ?? { valid: true };
}
