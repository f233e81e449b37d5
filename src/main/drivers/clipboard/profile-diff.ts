import type { ModelName } from '#common/models.ts';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { ClipboardFailure } from './clipboard-failure.ts';
import { listLimits, nameNow, withinRange } from './profile-limits.ts';

/** What the profile has otherwise than the base: records member by member, everything else, lists too, whole. */
export function buildDiff(base: PlainRecord, profile: PlainRecord): PlainRecord {
  const diff: PlainRecord = {};
  for (const [name, held] of Object.entries(base)) {
    const value = profile[name];
    // A null stands for what the controller has not told.
    if (value === undefined || value === null) continue;
    if (isRecord(held) && isRecord(value)) {
      const inner = buildDiff(held, value);
      if (Object.keys(inner).length) diff[name] = inner;
    } else if (JSON.stringify(held) !== JSON.stringify(value)) diff[name] = value;
  }
  return diff;
}

/** Paths of the records that only the base has: the controller has not told them. */
export const untoldPaths = (base: PlainRecord, profile: PlainRecord, path = ''): string[] =>
  Object.entries(base).flatMap(([name, held]) => {
    const value = profile[name];
    if (!isRecord(held)) return [];
    return isRecord(value) ? untoldPaths(held, value, `${path}${name}.`) : [path + name];
  });

export const without = (paths: readonly unknown[], profile: PlainRecord, path = ''): PlainRecord =>
  Object.fromEntries(
    Object.entries(profile)
      .filter(([name]) => !paths.includes(path + name))
      .map(([name, value]) => [name, isRecord(value) ? without(paths, value, `${path}${name}.`) : value]),
  );

export const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : isRecord(value) ? 'record' : typeof value;

/** No range ends before it begins. */
function inOrder(record: PlainRecord): PlainRecord {
  for (const name of ['Deadzone', 'AntiDeadzone', 'Range']) {
    const [begin, end] = [record[`begin${name}`], record[`end${name}`]];
    if (Number(begin) > Number(end)) Object.assign(record, { [`begin${name}`]: end, [`end${name}`]: begin });
  }
  return record;
}

/** Lays a difference from outside over a model's default profile. Nothing else gets in than the model knows. */
export class PastedProfile {
  readonly profile: PlainRecord;
  /** Paths of what the model doesn't know. */
  readonly droppedPaths: string[] = [];
  #isKnown = false;

  constructor(
    private readonly model: ModelName,
    base: PlainRecord,
    diff: PlainRecord,
  ) {
    this.profile = this.#record(base, diff, []);
    if (!this.#isKnown && Object.keys(diff).length) throw new ClipboardFailure('DiffUnknownField');
  }

  #value(held: unknown, given: unknown, path: readonly string[]): unknown {
    if (given === null && typeof held !== 'object') return held;
    if (kindOf(held) !== kindOf(given)) throw new ClipboardFailure('DiffTypeMismatch');
    if (isRecord(held)) return this.#record(held, given as PlainRecord, path);
    this.#isKnown = true;
    if (Array.isArray(held)) return this.#list(held, given as unknown[], path);
    return typeof given === 'number' ? withinRange(this.model, path, given) : nameNow(given);
  }

  #record(held: PlainRecord, given: PlainRecord, path: readonly string[]): PlainRecord {
    const merged: PlainRecord = { ...held };
    for (const [name, value] of Object.entries(given)) {
      const place = [...path, name];
      if (Object.hasOwn(held, name)) merged[name] = this.#value(held[name], value, place);
      else this.droppedPaths.push(place.join('.'));
    }
    return inOrder(merged);
  }

  #list(held: readonly unknown[], given: readonly unknown[], path: readonly string[]): unknown[] {
    const limits = listLimits(this.model, path.at(-1)!);
    if (!limits)
      return held.map((item, index) => (index in given ? this.#value(item, given[index], path) : item));
    return given
      .slice(0, limits.most)
      .map((item) => this.#value(limits.item, item, path))
      .filter(limits.takes);
  }
}
