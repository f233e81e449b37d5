import type { PlainRecord } from '#common/plain-data.ts';
import type { LightProfile, Profile } from '#common/records/profile.ts';
import type { ImageResolver } from './image-codec.ts';
import type { InputParser } from './input-report.ts';
import type { StatusLayout } from './input-watch.ts';
import type { ImageSlot, Protocol } from './protocol.ts';

/** What a family of controllers has of its own. */
export interface RawHidFamily {
  /** Names the driver in the log. */
  readonly name: string;
  readonly protocol: Protocol;
  readonly profiles: ImageResolver<Profile>;
  readonly lights: ImageResolver<LightProfile>;
  readonly input: InputParser;
  readonly status: StatusLayout;
  /** The sections that can be reset: what changes in a given profile. */
  readonly resets: Readonly<Record<string, (profile: Profile) => PlainRecord>>;
}

export const resolverOf = (family: RawHidFamily, slot: ImageSlot): ImageResolver<PlainRecord> =>
  (slot === 'Light' ? family.lights : family.profiles) as unknown as ImageResolver<PlainRecord>;
