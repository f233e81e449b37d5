import type { PlainObject } from '#common/plain-data.ts';
import { valueSizesOf, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';

/** Reads profiles or lights from the images of a family, and writes changes into such images. */
export interface ImageResolver<Value> {
  /** The lengths of all values in an image, in bytes and in order. Each value is sent whole or not at all. */
  readonly valueSizes: readonly number[];
  /** Reads the settings in an image. Returns an empty object if the image has the wrong length. */
  fromBytes(image: readonly number[]): Partial<Value>;
  /** Returns a copy of the current image with these changed settings. Throws if a value can't be stored. */
  fromModel(changes: PlainObject, currentImage: readonly number[]): number[];
}

/** Creates the `ImageResolver` for images of this layout. Throws if the layout has another length than the images. */
export function createImageResolver<Value extends object>(
  length: number,
  layout: Field<Value>,
): ImageResolver<Value> {
  if (layout.size !== length) throw new Error(`A layout of ${layout.size} bytes for an image of ${length}`);
  return {
    valueSizes: valueSizesOf(layout),
    fromBytes(image) {
      if (image.length !== length) {
        log.error(`Profile Length Error: ${image.length}, expected ${length}`);
        return {};
      }
      return layout.read(Uint8ClampedArray.from(image), 0);
    },
    fromModel(changes, currentImage) {
      // In an image of another length, values would be at the wrong places. Such an image must not reach a controller.
      if (currentImage.length !== length)
        throw new Error(`An image of ${currentImage.length} bytes instead of ${length}`);
      const image = Uint8ClampedArray.from(currentImage);
      // Settings that `changes` lacks keep their bytes.
      layout.write(image, 0, changes as Value);
      return Array.from(image);
    },
  };
}
