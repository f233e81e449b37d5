import type { PlainRecord } from '#common/plain-data.ts';
import { partsOf, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';

export interface ImageResolver<Value> {
  /** The lengths of the image's values, one after the other. */
  readonly parts: readonly number[];
  /** Without sections when the image is not whole. */
  fromBytes(image: readonly number[]): Partial<Value>;
  /** What the changes leave open stays as the controller holds it. Throws when something can't be stored. */
  fromModel(changes: PlainRecord, held: readonly number[]): number[];
}

/** Turns whole images into records and back; a table that does not add up to their length is noticed at once. */
export function imageResolver<Value extends object>(
  length: number,
  layout: Field<Value>,
): ImageResolver<Value> {
  if (layout.size !== length) throw new Error(`A layout of ${layout.size} bytes for an image of ${length}`);
  return {
    parts: partsOf(layout),
    fromBytes(image) {
      if (image.length === length) return layout.read(Uint8ClampedArray.from(image), 0);
      log.error(`Profile Length Error: ${image.length}, expected ${length}`);
      return {};
    },
    fromModel(changes, held) {
      if (held.length !== length) throw new Error(`An image of ${held.length} bytes instead of ${length}`);
      const image = Uint8ClampedArray.from(held);
      layout.write(image, 0, changes as Value);
      return Array.from(image);
    },
  };
}
