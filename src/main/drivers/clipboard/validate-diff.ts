import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ClipboardErrorCode } from './clipboard-failure.ts';
import { kindOf } from './profile-diff.ts';

interface Mismatch {
  valid: false;
  errorCode: ClipboardErrorCode;
  /** The path of the first member that is wrong, such as "Sticks.Left". */
  path: string;
}

const mismatch = (errorCode: ClipboardErrorCode, ...path: string[]): Mismatch => ({
  valid: false,
  errorCode,
  path: path.join('.'),
});

/** Null is accepted in place of any text, number or boolean, and the other way round. */
function isSameKind(baseValue: unknown, value: unknown): boolean {
  const kinds = [kindOf(baseValue), kindOf(value)];
  const arePlain = !kinds.includes('record') && !kinds.includes('list');
  return kinds[0] === kinds[1] || (arePlain && (baseValue === null || value === null));
}

function findMismatch(
  base: PlainRecord,
  diff: PlainRecord,
  path: readonly string[],
  extraKeys: readonly string[] = [],
): Mismatch | undefined {
  for (const [name, value] of Object.entries(diff)) {
    const baseValue = base[name];
    const memberPath = [...path, name];
    if (!Object.hasOwn(base, name)) {
      if (extraKeys.includes(name)) continue;
      return mismatch('DiffUnknownField', ...memberPath);
    }
    if (!isSameKind(baseValue, value)) return mismatch('DiffTypeMismatch', ...memberPath);
    const innerMismatch = isRecord(baseValue) && findMismatch(baseValue, value as PlainRecord, memberPath);
    if (innerMismatch) return innerMismatch;
  }
  return undefined;
}

/** Checks that a diff has only members that the base has, of the same kinds. Pasting just drops unknown members. */
export function validateDiffStrict(
  base: PlainRecord,
  diff: unknown,
  { allowRootExtraKeys = [] }: { allowRootExtraKeys?: readonly string[] } = {},
): { valid: true } | Mismatch {
  if (!isRecord(diff)) return mismatch('DiffTypeInvalid');
  return findMismatch(base, diff, [], allowRootExtraKeys) ?? { valid: true };
}
