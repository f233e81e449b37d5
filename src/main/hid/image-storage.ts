import type { Slot } from '#common/records/profile.ts';
import type { PlainObject } from '#common/plain-data.ts';
import { overwritingSteps } from '../drivers/encoding/overwriting-steps.ts';
import type { Extent, PreparedChange, ProfileStorage } from '../drivers/profile-storage.ts';
import { resolverOf, type RawHidFamily } from './families/family.ts';
import type { ImageSession } from './image-session.ts';

interface ImageChange {
  slot: Slot;
  /** The image that the slot gets. */
  image: readonly number[];
  /**
   * An image that the slot is assumed to hold, as the player may have changed it on the controller. What differs from
   * this image is sent, even if it seems to be stored already.
   */
  assumedImage?: readonly number[];
  /** The names of the changed sections. By default, all sections. */
  changedSections?: readonly string[];
}

export class ImageStorage implements ProfileStorage {
  constructor(
    private readonly family: RawHidFamily,
    private readonly images: ImageSession,
  ) {}

  /**
   * Prepares a change of some sections in a slot. `extent` decides which of their values are sent to the controller.
   */
  prepare(slot: Slot, changes: PlainObject, extent: Extent): PreparedChange {
    const resolver = resolverOf(this.family, slot);
    const currentImage = this.images.image(slot);
    const changedSections = Object.keys(changes);
    if (extent === 'new') {
      const image = resolver.fromModel(changes, currentImage);
      return this.#prepareWrite({ slot, image, changedSections });
    }
    const steps = overwritingSteps(changes);
    const [otherValues, wantedValues] = steps;
    // The bytes of a setting can also hold something that no page shows. A reset overwrites that, too: it begins with an
    // image in which these bytes have other values. A pasted profile keeps it.
    const startImage = extent === 'reset' ? resolver.fromModel(otherValues, currentImage) : currentImage;
    const image = resolver.fromModel(wantedValues, startImage);
    // The player may have changed these settings on the controller, so all their bytes are sent, even if they seem to be
    // stored already. To find these bytes, each step is applied to an image of zeros: what isn't 0 afterwards belongs to
    // the settings.
    const emptyImage = currentImage.map(() => 0);
    const imagesWithStep = steps.map((values) => resolver.fromModel(values, emptyImage));
    const assumedImage = image.map((byte, index) => {
      const belongsToSettings = imagesWithStep.some((imageWithStep) => imageWithStep[index] !== 0);
      return belongsToSettings ? 255 - byte : byte;
    });
    return this.#prepareWrite({ slot, image, assumedImage, changedSections });
  }

  /** Prepares copying a profile to another slot. Everything is copied except the profile's name. */
  prepareCopy(from: Slot, to: Slot): PreparedChange {
    const resolver = resolverOf(this.family, to);
    const { ProfileName } = resolver.fromBytes(this.images.image(to));
    const withOwnName = (image: readonly number[]): number[] => resolver.fromModel({ ProfileName }, image);
    const image = withOwnName(this.images.image(from));
    // The player may have changed any setting of the slot on the controller. To have all bytes sent except the name,
    // the program assumes that all of them differ.
    const differentBytes = image.map((byte) => 255 - byte);
    return this.#prepareWrite({ slot: to, image, assumedImage: withOwnName(differentBytes) });
  }

  #prepareWrite({ slot, image, assumedImage, changedSections }: ImageChange): PreparedChange {
    // An image rounds some values. So the pages get them as they are read from it.
    const profile = resolverOf(this.family, slot).fromBytes(image);
    const sections = changedSections ?? Object.keys(profile);
    return {
      newValues: Object.fromEntries(sections.map((name) => [name, profile[name]])),
      // The whole image is known, so every value can be sent.
      isComplete: true,
      send: () => this.images.write(slot, image, assumedImage),
    };
  }
}
