import type { PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';

/** A copy in which every number is one higher and every boolean the opposite. */
function withOtherValues(value: unknown): unknown {
  if (typeof value === 'number') return value + 1;
  if (typeof value === 'boolean') return !value;
  if (Array.isArray(value)) return value.map(withOtherValues);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value as PlainRecord).map(([name, member]) => [name, withOtherValues(member)]),
  );
}

/** An image with the default values in which every value has been written once, so that all sections are on. */
export function writtenImage({ fromBytes, fromModel }: ImageResolver<Profile>, length: number): number[] {
  const empty: number[] = Array(length).fill(0);
  const defaults = fromBytes(empty);
  return fromModel(defaults, fromModel(withOtherValues(defaults) as Profile, empty));
}
