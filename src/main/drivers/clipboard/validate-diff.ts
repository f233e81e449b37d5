import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { ClipboardErrorCode } from './clipboard-failure.ts';
import { kindOf } from './profile-diff.ts';

interface Mismatch {
  valid: false;
  errorCode: ClipboardErrorCode;
  /** Of the first member that doesn't fit, such as "Sticks.Left". */
  path: string;
}

const mismatch = (errorCode: ClipboardErrorCode, ...path: string[]): Mismatch => ({
  valid: false,
  errorCode,
  path: path.join('.'),
});

/** A null can stand for every plain value. */
function isSameKind(held: unknown, given: unknown): boolean {
  const kinds = [kindOf(held), kindOf(given)];
  const isPlain = !kinds.includes('record') && !kinds.includes('list');
  return kinds[0] === kinds[1] || (isPlain && (held === null || given === null));
}

function findMismatch(
  base: PlainRecord,
  diff: PlainRecord,
  path: readonly string[],
  furtherKeys: readonly string[] = [],
): Mismatch | undefined {
  for (const [name, given] of Object.entries(diff)) {
    const held = base[name];
    const place = [...path, name];
    if (!Object.hasOwn(base, name)) {
      if (furtherKeys.includes(name)) continue;
      return mismatch('DiffUnknownField', ...place);
    }
    if (!isSameKind(held, given)) return mismatch('DiffTypeMismatch', ...place);
    const inner = isRecord(held) && findMismatch(held, given as PlainRecord, place);
    if (inner) return inner;
  }
  return undefined;
}

/** Whether a difference has only what the base knows. Pasting is less strict, and leaves out what it doesn't. */
export function validateDiffStrict(
  base: PlainRecord,
  diff: unknown,
  { allowRootExtraKeys = [] }: { allowRootExtraKeys?: readonly string[] } = {},
): { valid: true } | Mismatch {
  if (!isRecord(diff)) return mismatch('DiffTypeInvalid');
  return findMismatch(base, diff, [], allowRootExtraKeys) ?? { valid: true };
}
