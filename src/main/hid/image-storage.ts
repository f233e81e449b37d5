import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import type { ImageSession } from './image-session.ts';
import type { ImageSlot } from './protocol/protocol.ts';

/** Keeps profiles as the images that a raw-HID controller holds. */
export class ImageStorage implements ProfileStorage {
  constructor(
    private readonly family: RawHidFamily,
    private readonly images: ImageSession,
  ) {}

  prepare(slot: ImageSlot, profile: PlainRecord, changes: PlainRecord): PreparedChange {
    const image = resolverOf(this.family, slot).fromModel(withChanges(profile, changes), this.#held(slot));
    return this.#change(slot, image, Object.keys(changes));
  }

  prepareCopy(from: ImageSlot, to: ImageSlot, { ProfileName }: PlainRecord): PreparedChange {
    const image = resolverOf(this.family, to).fromModel({ ProfileName }, this.#held(from));
    return this.#change(to, image);
  }

  #change(slot: ImageSlot, image: readonly number[], sections?: readonly string[]): PreparedChange {
    const profile = resolverOf(this.family, slot).fromBytes(image);
    return {
      held: sections ? Object.fromEntries(sections.map((name) => [name, profile[name]])) : profile,
      send: () => this.images.write(slot, image),
    };
  }

  #held(slot: ImageSlot): readonly number[] {
    const image = this.images.held(slot);
    if (!image) throw new Error(`Slot ${slot} has not been read`);
    return image;
  }
}

/** The profile as it will be; only what changes is copied. */
function withChanges(profile: PlainRecord, changes: PlainRecord): PlainRecord {
  const touched = Object.keys(changes).map((name) => [name, structuredClone(profile[name])]);
  return deepAssign({ ...profile, ...Object.fromEntries(touched) }, changes);
}
