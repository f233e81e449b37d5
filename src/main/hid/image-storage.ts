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
    const held = this.images.image(slot);
    const names = Object.keys(changes);
    if (extent === 'new') return this.#change(slot, resolver.fromModel(changes, held), undefined, names);
    const [others, wished] = anew(changes) as [PlainRecord, PlainRecord];
    const other = resolver.fromModel(others, held);
    return this.#change(slot, resolver.fromModel(wished, extent === 'anew' ? other : held), other, names);
  }

  prepareCopy(from: Slot, to: Slot): PreparedChange {
    const resolver = resolverOf(this.family, to);
    const { ProfileName } = resolver.fromBytes(this.images.image(to));
    const image = resolver.fromModel({ ProfileName }, this.images.image(from));
    return this.#change(to, image, image);
  }

  #change(
    slot: Slot,
    image: readonly number[],
    other: readonly number[] | undefined,
    sections?: readonly string[],
  ): PreparedChange {
    const profile = resolverOf(this.family, slot).fromBytes(image);
    return {
      held: sections ? Object.fromEntries(sections.map((name) => [name, profile[name]])) : profile,
      isWhole: true,
      send: () => this.images.write(slot, image, other),
    };
  }
}
