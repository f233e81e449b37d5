import type { ModelName } from '#common/models.ts';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { ClipboardFailure } from './clipboard-failure.ts';
import { listLimits, currentName, withinRange } from './profile-limits.ts';

/**
 * What differs in a profile from the base. Records are compared member by member. Everything else, lists too, is taken
 * as a whole. Members that the base lacks are ignored.
 */
export function buildDiff(base: PlainRecord, profile: PlainRecord): PlainRecord {
  const diff: PlainRecord = {};
  for (const [name, baseValue] of Object.entries(base)) {
    const value = profile[name];
    // Null means that the controller hasn't reported the setting.
    if (value === undefined || value === null) continue;
    if (isRecord(baseValue) && isRecord(value)) {
      const innerDiff = buildDiff(baseValue, value);
      if (Object.keys(innerDiff).length) diff[name] = innerDiff;
    } else if (JSON.stringify(baseValue) !== JSON.stringify(value)) diff[name] = value;
  }
  return diff;
}

/** The paths of the records that the profile lacks, such as "Sticks.Right". The controller hasn't reported them. */
export const unreportedPaths = (base: PlainRecord, profile: PlainRecord, parentPath = ''): string[] =>
  Object.entries(base).flatMap(([name, baseValue]) => {
    const value = profile[name];
    if (!isRecord(baseValue)) return [];
    return isRecord(value) ? unreportedPaths(baseValue, value, `${parentPath}${name}.`) : [parentPath + name];
  });

/** A copy of the profile without the members at these paths. */
export const withoutPaths = (paths: readonly unknown[], profile: PlainRecord, parentPath = ''): PlainRecord =>
  Object.fromEntries(
    Object.entries(profile)
      .filter(([name]) => !paths.includes(parentPath + name))
      .map(([name, value]) => [
        name,
        isRecord(value) ? withoutPaths(paths, value, `${parentPath}${name}.`) : value,
      ]),
  );

export const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : isRecord(value) ? 'record' : typeof value;

/** Swaps the ends of ranges that end before they begin. */
function sortRanges(record: PlainRecord): PlainRecord {
  for (const name of ['Deadzone', 'AntiDeadzone', 'Range']) {
    const [begin, end] = [record[`begin${name}`], record[`end${name}`]];
    if (Number(begin) > Number(end)) Object.assign(record, { [`begin${name}`]: end, [`end${name}`]: begin });
  }
  return record;
}

/**
 * Applies a pasted diff to a model's default profile. The diff can come from anywhere, so only members that the model
 * knows are taken, and their values are limited to what the pages could set.
 */
export class PastedProfile {
  readonly profile: PlainRecord;
  /** The paths of the members that the model doesn't know. */
  readonly droppedPaths: string[] = [];
  #hasKnownValue = false;

  constructor(
    private readonly model: ModelName,
    base: PlainRecord,
    diff: PlainRecord,
  ) {
    this.profile = this.#mergeRecord(base, diff, []);
    if (!this.#hasKnownValue && Object.keys(diff).length) throw new ClipboardFailure('DiffUnknownField');
  }

  #mergeValue(baseValue: unknown, pasted: unknown, path: readonly string[]): unknown {
    if (pasted === null && typeof baseValue !== 'object') return baseValue;
    if (kindOf(baseValue) !== kindOf(pasted)) throw new ClipboardFailure('DiffTypeMismatch');
    if (isRecord(baseValue)) return this.#mergeRecord(baseValue, pasted as PlainRecord, path);
    this.#hasKnownValue = true;
    if (Array.isArray(baseValue)) return this.#mergeList(baseValue, pasted as unknown[], path);
    return typeof pasted === 'number' ? withinRange(this.model, path, pasted) : currentName(pasted);
  }

  #mergeRecord(base: PlainRecord, pasted: PlainRecord, path: readonly string[]): PlainRecord {
    const merged: PlainRecord = { ...base };
    for (const [name, value] of Object.entries(pasted)) {
      const memberPath = [...path, name];
      if (Object.hasOwn(base, name)) merged[name] = this.#mergeValue(base[name], value, memberPath);
      else this.droppedPaths.push(memberPath.join('.'));
    }
    return sortRanges(merged);
  }

  /** A list without limits keeps the length that it has in the base. */
  #mergeList(base: readonly unknown[], pasted: readonly unknown[], path: readonly string[]): unknown[] {
    const limits = listLimits(this.model, path.at(-1)!);
    if (!limits)
      return base.map((item, index) =>
        index in pasted ? this.#mergeValue(item, pasted[index], path) : item,
      );
    return pasted
      .slice(0, limits.maxLength)
      .map((item) => this.#mergeValue(limits.template, item, path))
      .filter(limits.isAllowed);
  }
}
