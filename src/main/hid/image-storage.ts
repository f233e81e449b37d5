import type { Slot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import { anew } from '../drivers/encoding/anew.ts';
import type { Extent, PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import type { ImageSession } from './image-session.ts';

/** Keeps profiles as the images that a raw-HID controller holds. */
export class ImageStorage implements ProfileStorage {
  constructor(
    private readonly family: RawHidFamily,
    private readonly images: ImageSession,
  ) {}

  prepare(slot: Slot, changes: PlainRecord, extent: Extent): PreparedChange {
    const resolver = resolverOf(this.family, slot);
    const steps = extent === 'anew' ? anew(changes) : [changes];
    const image = steps.reduce((held, step) => resolver.fromModel(step, held), this.images.image(slot));
    return this.#change(slot, image, extent !== 'new', Object.keys(changes));
  }

  prepareCopy(from: Slot, to: Slot): PreparedChange {
    const resolver = resolverOf(this.family, to);
    const { ProfileName } = resolver.fromBytes(this.images.image(to));
    return this.#change(to, resolver.fromModel({ ProfileName }, this.images.image(from)), true);
  }

  #change(
    slot: Slot,
    image: readonly number[],
    isAll: boolean,
    sections?: readonly string[],
  ): PreparedChange {
    const profile = resolverOf(this.family, slot).fromBytes(image);
    return {
      held: sections ? Object.fromEntries(sections.map((name) => [name, profile[name]])) : profile,
      isWhole: true,
      send: () => this.images.write(slot, image, isAll),
    };
  }
}
