import type { PlainRecord } from '#common/plain-data.ts';
import { valueSizesOf, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';

/** Converts images of one kind into records, and changes of such records into images. */
export interface ImageResolver<Value> {
  /** The lengths of the image's values, in order. Each value is sent whole or not at all. */
  readonly valueSizes: readonly number[];
  /** Returns an empty record if the image has the wrong length. */
  fromBytes(image: readonly number[]): Partial<Value>;
  /** Returns a copy of the current image with the changes in it. Throws if a value can't be stored. */
  fromModel(changes: PlainRecord, currentImage: readonly number[]): number[];
}

/**
 * Creates the converter for images of `length` bytes that are laid out as the field `layout`. Throws at once if the
 * lengths differ.
 */
export function imageResolver<Value extends object>(
  length: number,
  layout: Field<Value>,
): ImageResolver<Value> {
  if (layout.size !== length) throw new Error(`A layout of ${layout.size} bytes for an image of ${length}`);
  return {
    valueSizes: valueSizesOf(layout),
    fromBytes(image) {
      if (image.length === length) return layout.read(Uint8ClampedArray.from(image), 0);
      log.error(`Profile Length Error: ${image.length}, expected ${length}`);
      return {};
    },
    fromModel(changes, currentImage) {
      if (currentImage.length !== length)
        throw new Error(`An image of ${currentImage.length} bytes instead of ${length}`);
      const image = Uint8ClampedArray.from(currentImage);
      layout.write(image, 0, changes as Value);
      return Array.from(image);
    },
  };
}
