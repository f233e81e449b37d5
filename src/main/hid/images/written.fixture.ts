import type { PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';

/** The same with every number one higher and every switch the other way. */
function otherwise(value: unknown): unknown {
  if (typeof value === 'number') return value + 1;
  if (typeof value === 'boolean') return !value;
  if (Array.isArray(value)) return value.map(otherwise);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value as PlainRecord).map(([name, member]) => [name, otherwise(member)]),
  );
}

/** An image of defaults in which everything has been written once, so that all its sections are on. */
export function writtenImage({ fromBytes, fromModel }: ImageResolver<Profile>, length: number): number[] {
  const empty: number[] = Array(length).fill(0);
  const defaults = fromBytes(empty);
  return fromModel(defaults, fromModel(otherwise(defaults) as Profile, empty));
}
