import type { PlainObject } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';

/** Returns a copy in which every number and every boolean is different, so that writing it changes all settings. */
function withOtherValues(value: unknown): unknown {
  if (typeof value === 'number') return value + 1;
  if (typeof value === 'boolean') return !value;
  if (Array.isArray(value)) return value.map(withOtherValues);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value as PlainObject).map(([name, member]) => [name, withOtherValues(member)]),
  );
}

/** Returns an image with the default values. Each value has been written once, so that no setting is switched off. */
export function writtenImage({ fromBytes, fromModel }: ImageResolver<Profile>, length: number): number[] {
  const empty: number[] = Array(length).fill(0);
  const defaults = fromBytes(empty);
  return fromModel(defaults, fromModel(withOtherValues(defaults) as Profile, empty));
}
