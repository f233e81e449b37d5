import { EveryOutPacketLength } from './protocol/commands.ts';

/** Bytes and their offset in an image. */
export interface Patch {
  readonly offset: number;
  readonly bytes: readonly number[];
}

/** A value, or a part of one that is too long for a single report. */
interface Chunk extends Patch {
  /** Where the value begins in the image. All chunks of a value share this offset. */
  readonly valueOffset: number;
}

/** Values that are being written to the controller. */
export interface PendingWrite {
  /** What the controller has not confirmed yet. */
  chunks: readonly Chunk[];
}

const MAX_REPORT_BYTES = EveryOutPacketLength;

const endOf = ({ offset, bytes }: Patch): number => offset + bytes.length;

/** The bytes that `image` has in the place of a patch. `imageOffset` is where a partial image begins. */
const bytesAt = ({ offset, bytes }: Patch, image: readonly number[], imageOffset = 0): readonly number[] =>
  image.slice(offset - imageOffset, offset - imageOffset + bytes.length);

const isSame = (a: readonly number[], b: readonly number[]): boolean =>
  a.every((byte, index) => byte === b[index]);

/** The first chunks that fit into one report together. A report holds a single range without gaps. */
export function chunksForNextReport(chunks: readonly Chunk[]): Chunk[] {
  const [first] = chunks;
  const end = chunks.findIndex((chunk, index) => {
    const hasGapBefore = index > 0 && endOf(chunks[index - 1]!) !== chunk.offset;
    return hasGapBefore || endOf(chunk) - first!.offset > MAX_REPORT_BYTES;
  });
  return chunks.slice(0, end < 0 ? chunks.length : end);
}

/** Turns chunks without gaps between them into a single patch. */
export const joinChunks = (chunks: readonly Patch[]): Patch => ({
  offset: chunks[0]!.offset,
  bytes: chunks.flatMap(({ bytes }) => bytes),
});

/** The image that a controller stores for one slot, as far as known, and the writes that are still pending. */
export class SlotImage {
  readonly #pendingWrites = new Set<PendingWrite>();
  /** Offsets of bytes that may have changed on the controller without a confirmation. */
  readonly #staleOffsets = new Set<number>();

  constructor(
    /** What the controller holds, by its last confirmation. */
    private readonly confirmed: number[],
    /** The lengths of all values in the image, in order. */
    private readonly valueLengths: readonly number[],
  ) {}

  /** The image that the controller will hold once all pending writes are confirmed. */
  get current(): number[] {
    const image = [...this.confirmed];
    for (const { chunks } of this.#pendingWrites)
      for (const { offset, bytes } of chunks) image.splice(offset, bytes.length, ...bytes);
    return image;
  }

  get pendingWrites(): PendingWrite[] {
    return [...this.#pendingWrites];
  }

  /**
   * Begins the write that turns the current image into `image`. Older writes no longer send the values that it changes.
   *
   * `contrast` is for changes that must be stored in any case. All values in which it differs from `image` are sent,
   * even if they seem to be stored already: a controller that was disconnected may hold something else by now. Values
   * that only an older write sets are sent again, too, as that write can still fail.
   */
  beginWrite(image: readonly number[], contrast?: readonly number[]): PendingWrite {
    const chunks = this.#chunksOf(image);
    const valuesUnlike = (reference: readonly number[]): Set<number> => {
      const changed = chunks.filter((chunk) => !isSame(chunk.bytes, bytesAt(chunk, reference)));
      return new Set(changed.map(({ valueOffset }) => valueOffset));
    };
    const values = valuesUnlike(this.current);
    for (const olderWrite of this.#pendingWrites) dropValues(olderWrite, values);
    if (contrast)
      for (const reference of [this.confirmed, contrast])
        for (const valueOffset of valuesUnlike(reference)) values.add(valueOffset);
    const write = { chunks: chunks.filter(({ valueOffset }) => values.has(valueOffset)) };
    this.#pendingWrites.add(write);
    return write;
  }

  /** Gives up the chunks that are not confirmed by now. */
  endWrite(write: PendingWrite): void {
    this.#pendingWrites.delete(write);
  }

  /** Call when bytes were sent and it is unknown whether the controller has stored them. */
  markStale({ offset, bytes }: Patch): void {
    for (const index of bytes.keys()) this.#staleOffsets.add(offset + index);
  }

  /** Call when the controller has stored these chunks of a write. */
  confirmChunks(write: PendingWrite, stored: readonly Chunk[]): void {
    for (const chunk of stored) this.#confirm(chunk);
    write.chunks = write.chunks.filter((chunk) => !stored.includes(chunk));
  }

  /**
   * Takes over bytes that were read from the controller. Where they have changed unexpectedly, the player has set a
   * value on the controller itself. That is newer than `olderWrites`, so they drop the value.
   */
  applyReading(reading: Patch, olderWrites: readonly PendingWrite[]): void {
    const offsets = reading.bytes.map((_, index) => reading.offset + index);
    const changedOffsets = offsets.filter(
      (offset, index) => reading.bytes[index] !== this.confirmed[offset] && !this.#staleOffsets.has(offset),
    );
    const hasChanged = (chunk: Chunk): boolean =>
      changedOffsets.some((offset) => offset >= chunk.offset && offset < endOf(chunk));
    const changedChunks = this.#chunksOf(this.confirmed).filter(hasChanged);
    const changedValues = new Set(changedChunks.map(({ valueOffset }) => valueOffset));
    for (const write of olderWrites) dropValues(write, changedValues);
    this.#confirm(reading);
  }

  /** Finds out which of the chunks that were sent are stored, from what the controller holds in their place now. */
  verifyChunks(write: PendingWrite, sent: readonly Chunk[], reading: Patch): void {
    const stored = sent.filter((chunk) => isSame(chunk.bytes, bytesAt(chunk, reading.bytes, reading.offset)));
    this.confirmChunks(write, stored);
    this.applyReading(reading, [write]);
  }

  #confirm({ offset, bytes }: Patch): void {
    this.confirmed.splice(offset, bytes.length, ...bytes);
    for (const index of bytes.keys()) this.#staleOffsets.delete(offset + index);
  }

  #chunksOf(image: readonly number[]): Chunk[] {
    let nextValue = 0;
    return this.valueLengths.flatMap((length) => {
      const valueOffset = nextValue;
      nextValue += length;
      return Array.from({ length: Math.ceil(length / MAX_REPORT_BYTES) }, (_, index) => {
        const offset = valueOffset + index * MAX_REPORT_BYTES;
        const bytes = image.slice(offset, Math.min(offset + MAX_REPORT_BYTES, nextValue));
        return { valueOffset, offset, bytes };
      });
    });
  }
}

function dropValues(write: PendingWrite, valueOffsets: ReadonlySet<number>): void {
  write.chunks = write.chunks.filter(({ valueOffset }) => !valueOffsets.has(valueOffset));
}
