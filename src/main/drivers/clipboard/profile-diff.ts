import type { ModelName } from '#common/models.ts';
import { isPlainObject, type PlainObject } from '#common/plain-data.ts';
import { ClipboardFailure } from './clipboard-failure.ts';
import { listLimits, toCurrentKeyName, withinRange } from './profile-limits.ts';

/** Returns the settings that differ from the defaults. Lists are kept whole. Ignores what the defaults lack. */
export function buildDiff(defaults: PlainObject, profile: PlainObject): PlainObject {
  const diff: PlainObject = {};
  for (const [name, defaultValue] of Object.entries(defaults)) {
    const value = profile[name];
    // Null means that the controller hasn't reported the setting.
    if (value === undefined || value === null) continue;
    if (isPlainObject(defaultValue) && isPlainObject(value)) {
      const innerDiff = buildDiff(defaultValue, value);
      if (Object.keys(innerDiff).length) diff[name] = innerDiff;
    } else if (JSON.stringify(defaultValue) !== JSON.stringify(value)) diff[name] = value;
  }
  return diff;
}

/**
 * Returns the paths of all objects that the controller hasn't reported, and that the profile thus lacks, such as
 * "Sticks.Right". A controller reports either all settings of an object or none.
 */
export function unreportedPaths(defaults: PlainObject, profile: PlainObject, pathPrefix = ''): string[] {
  const paths: string[] = [];
  for (const [name, defaultValue] of Object.entries(defaults)) {
    if (!isPlainObject(defaultValue)) continue;
    const path = pathPrefix + name;
    const value = profile[name];
    if (isPlainObject(value)) paths.push(...unreportedPaths(defaultValue, value, `${path}.`));
    else paths.push(path);
  }
  return paths;
}

/**
 * Returns a copy of the profile without the members at these paths, such as "Sticks.Right". The paths are from a pasted
 * text, so they may be something else than texts.
 */
export function withoutPaths(profile: PlainObject, paths: readonly unknown[], pathPrefix = ''): PlainObject {
  const copy: PlainObject = {};
  for (const [name, value] of Object.entries(profile)) {
    const path = pathPrefix + name;
    if (paths.includes(path)) continue;
    copy[name] = isPlainObject(value) ? withoutPaths(value, paths, `${path}.`) : value;
  }
  return copy;
}

/** Returns the kind of a value. A pasted value can only replace a value of the same kind. */
export function kindOf(value: unknown): string {
  if (Array.isArray(value)) return 'list';
  return isPlainObject(value) ? 'plain object' : typeof value;
}

/** Swaps `beginDeadzone` and `endDeadzone`, and similar pairs, if a pasted text has them in the wrong order. */
function swapReversedLimits(settings: PlainObject): void {
  for (const sharedName of ['Deadzone', 'AntiDeadzone', 'Range']) {
    const [beginName, endName] = [`begin${sharedName}`, `end${sharedName}`];
    const [begin, end] = [settings[beginName], settings[endName]];
    if (Number(begin) > Number(end)) {
      settings[beginName] = end;
      settings[endName] = begin;
    }
  }
}

/**
 * Returns the default profile with the settings of a pasted diff. The diff can come from anywhere, so unknown members
 * are dropped, and values are limited to what the pages could set. Throws if the diff has no setting of this model.
 */
export function applyDiff(
  model: ModelName,
  defaults: PlainObject,
  diff: PlainObject,
): { profile: PlainObject; droppedPaths: string[] } {
  const merger = new DiffMerger(model);
  const profile = merger.mergeObject(defaults, diff, []);
  // A copied default profile has an empty diff, which is no error.
  const isEmpty = Object.keys(diff).length === 0;
  if (!isEmpty && !merger.hasMergedSetting) throw new ClipboardFailure('DiffUnknownField');
  return { profile, droppedPaths: merger.droppedPaths };
}

/** Merges pasted values into the default profile. A `path` says where the values are, such as ['Sticks', 'Left']. */
class DiffMerger {
  /** The paths of pasted settings that the default profile lacks. */
  readonly droppedPaths: string[] = [];
  /** False if the diff had no setting of this model. */
  hasMergedSetting = false;

  constructor(private readonly model: ModelName) {}

  mergeObject(defaults: PlainObject, pasted: PlainObject, path: readonly string[]): PlainObject {
    const merged: PlainObject = { ...defaults };
    for (const [name, value] of Object.entries(pasted)) {
      const memberPath = [...path, name];
      if (Object.hasOwn(defaults, name)) merged[name] = this.#mergeValue(defaults[name], value, memberPath);
      else this.droppedPaths.push(memberPath.join('.'));
    }
    swapReversedLimits(merged);
    return merged;
  }

  /** Returns the pasted value, limited to what the pages allow. Throws if it's of another kind than the default. */
  #mergeValue(defaultValue: unknown, pasted: unknown, path: readonly string[]): unknown {
    const isSingleValue = typeof defaultValue !== 'object';
    // Null means that the pasted profile has no value for the setting, so the default stays.
    if (isSingleValue && pasted === null) return defaultValue;
    if (kindOf(defaultValue) !== kindOf(pasted)) throw new ClipboardFailure('DiffTypeMismatch');
    if (isPlainObject(defaultValue)) return this.mergeObject(defaultValue, pasted as PlainObject, path);
    this.hasMergedSetting = true;
    if (Array.isArray(defaultValue)) return this.#mergeList(defaultValue, pasted as unknown[], path);
    if (typeof pasted === 'number') return withinRange(this.model, path, pasted);
    // Most texts in a copied profile are names of keys. Others, such as a `keyType`, stay as they are.
    if (typeof pasted === 'string') return toCurrentKeyName(this.model, pasted);
    return pasted;
  }

  /**
   * Merges a pasted list. Lists such as macro steps can have any length up to a limit. Others, such as curves, keep
   * their default length.
   */
  #mergeList(defaults: readonly unknown[], pasted: readonly unknown[], path: readonly string[]): unknown[] {
    const limits = listLimits(this.model, path.at(-1)!);
    if (limits) {
      const items = pasted.slice(0, limits.maxLength);
      const completeItems = items.map((item) => this.#mergeValue(limits.template, item, path));
      return completeItems.filter(limits.isAllowed);
    }
    return defaults.map((defaultItem, index) => {
      const isPasted = index < pasted.length;
      return isPasted ? this.#mergeValue(defaultItem, pasted[index], path) : defaultItem;
    });
  }
}
