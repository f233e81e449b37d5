import type { Slot } from '#common/records/profile.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import { overwritingSteps } from '../drivers/encoding/overwriting-steps.ts';
import type { Extent, PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import type { ImageSession } from './image-session.ts';

/** Stores profiles as images in a raw-HID controller. */
export class ImageStorage implements ProfileStorage {
  constructor(
    private readonly family: RawHidFamily,
    private readonly images: ImageSession,
  ) {}

  prepare(slot: Slot, changes: PlainRecord, extent: Extent): PreparedChange {
    const resolver = resolverOf(this.family, slot);
    const currentImage = this.images.image(slot);
    const sections = Object.keys(changes);
    if (extent === 'new')
      return this.#prepareWrite(slot, resolver.fromModel(changes, currentImage), undefined, sections);
    // In the contrast image, every value that is to be set has another content. So all of them are sent.
    const [otherValues, wantedValues] = overwritingSteps(changes) as [PlainRecord, PlainRecord];
    const contrast = resolver.fromModel(otherValues, currentImage);
    const imageBefore = extent === 'reset' ? contrast : currentImage;
    return this.#prepareWrite(slot, resolver.fromModel(wantedValues, imageBefore), contrast, sections);
  }

  prepareCopy(from: Slot, to: Slot): PreparedChange {
    const resolver = resolverOf(this.family, to);
    const { ProfileName } = resolver.fromBytes(this.images.image(to));
    const image = resolver.fromModel({ ProfileName }, this.images.image(from));
    return this.#prepareWrite(to, image, image);
  }

  /** Without `sections`, the change covers the whole profile. */
  #prepareWrite(
    slot: Slot,
    image: readonly number[],
    contrast: readonly number[] | undefined,
    sections?: readonly string[],
  ): PreparedChange {
    const profile = resolverOf(this.family, slot).fromBytes(image);
    return {
      held: sections ? Object.fromEntries(sections.map((name) => [name, profile[name]])) : profile,
      isWhole: true,
      send: () => this.images.write(slot, image, contrast),
    };
  }
}
