import { rawHidCommandBuilder, type Report } from './protocol/commands.ts';
import { imageLength, type ImageSlot, type Protocol } from './protocol/protocol.ts';
import { imagePart } from './protocol/replies.ts';

/** Equals no byte, so that the place is written again. */
const UNKNOWN = -1;

/** The images of one controller, as far as they are known to be on it. */
export class HeldImages {
  readonly #images = new Map<ImageSlot, number[]>();
  /** Places that a lost report should have changed. */
  readonly #doubtful = new Map<ImageSlot, Set<number>>();

  get(slot: ImageSlot): readonly number[] | undefined {
    return this.#images.get(slot);
  }

  set(slot: ImageSlot, image: readonly number[]): void {
    this.#images.set(slot, [...image]);
    this.#doubtful.delete(slot);
  }

  /** What the controller itself changed. */
  put(slot: ImageSlot, offset: number, bytes: readonly number[]): void {
    const image = this.#images.get(slot);
    bytes.forEach((byte, index) => {
      if (image && offset + index < image.length) image[offset + index] = byte;
      this.#doubtful.get(slot)?.delete(offset + index);
    });
  }

  /** The reports that bring the controller to the image, which counts as held from now on. */
  change(slot: ImageSlot, image: readonly number[]): Report[] {
    const doubtful = this.#doubtful.get(slot);
    const held = (this.#images.get(slot) ?? []).map((byte, at) => (doubtful?.has(at) ? UNKNOWN : byte));
    this.set(slot, image);
    return rawHidCommandBuilder.getWriteProfileCommand(slot, image, held);
  }

  /** The next change takes along what this report should have written. */
  lose(written: Report): void {
    const { slot, offset, bytes } = imagePart(written);
    if (!slot) return;
    const doubtful = this.#doubtful.get(slot) ?? new Set();
    this.#doubtful.set(slot, doubtful);
    for (const index of bytes.keys()) doubtful.add(offset + index);
  }
}

/** One image on its way from the controller. Its parts may come late, twice or in any order. */
export class ImageRead {
  readonly #bytes: Uint8Array;
  readonly #missing: Set<number>;

  constructor(protocol: Protocol, slot: ImageSlot) {
    this.#bytes = new Uint8Array(imageLength(protocol, slot));
    this.#missing = new Set(this.#bytes.keys());
  }

  /** The image once it is whole. */
  put(offset: number, bytes: readonly number[]): number[] | undefined {
    bytes.forEach((byte, index) => {
      if (this.#missing.delete(offset + index)) this.#bytes[offset + index] = byte;
    });
    return this.#missing.size ? undefined : Array.from(this.#bytes);
  }
}
