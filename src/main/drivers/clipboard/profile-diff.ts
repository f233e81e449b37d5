import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import { ClipboardFailure } from './clipboard-failure.ts';

/** What the model has and the base doesn't: records member by member, everything else, lists too, whole. */
export function buildDiff(base: PlainRecord, model: PlainRecord): PlainRecord {
  const diff: PlainRecord = {};
  for (const [name, value] of Object.entries(model)) {
    const held = base[name];
    if (isRecord(held) && isRecord(value)) {
      const inner = buildDiff(held, value);
      if (Object.keys(inner).length) diff[name] = inner;
    } else if (JSON.stringify(held) !== JSON.stringify(value)) diff[name] = value;
  }
  return diff;
}

/**
 * Lays a difference from outside over the model, in place. Members that the model lacks are left out, except
 * the given ones; their paths come back. A null leaves the model's value.
 */
export function mergeDiff(model: PlainRecord, diff: PlainRecord, newNames: readonly string[] = []): string[] {
  const droppedPaths: string[] = [];
  for (const [name, value] of Object.entries(diff)) {
    if (!Object.hasOwn(model, name)) {
      if (newNames.includes(name)) model[name] = value;
      else droppedPaths.push(name);
      continue;
    }
    const held = model[name];
    if (!isSameKind(held, value)) throw new ClipboardFailure('DiffTypeMismatch');
    if (isRecord(held) && isRecord(value))
      for (const path of mergeDiff(held, value)) droppedPaths.push(`${name}.${path}`);
    else if (value !== null) model[name] = value;
  }
  return droppedPaths;
}

function isSameKind(held: unknown, value: unknown): boolean {
  if (isRecord(held) || isRecord(value)) return isRecord(held) && isRecord(value);
  if (Array.isArray(held) || Array.isArray(value)) return Array.isArray(held) && Array.isArray(value);
  return held === null || value === null || typeof held === typeof value;
}
