import { POLLING_RATE_OFFSET } from './images/profile-image.ts';
import { EveryOutPacketLength as MAX_BYTES_PER_REPORT } from './protocol/commands.ts';

/** Some bytes of an image, from an offset on. */
export interface ImagePart {
  readonly offset: number;
  readonly bytes: readonly number[];
}

/**
 * A value of an image, or a part of it if the value is too long for one report. All chunks of a value are sent, or
 * none.
 */
export interface Chunk extends ImagePart {
  /** The offset of the whole value. All its chunks have the same one. */
  readonly valueOffset: number;
}

export interface PendingWrite {
  /** The chunks that the controller hasn't confirmed yet. */
  chunks: readonly Chunk[];
  /** True for a change that must be stored in any case, such as a reset. */
  readonly mustBeStored: boolean;
}

const endOf = ({ offset, bytes }: ImagePart): number => offset + bytes.length;

/** Whether a part of an image has the bytes of a chunk. */
const containsChunk = (part: ImagePart, { offset, bytes }: Chunk): boolean =>
  bytes.every((byte, index) => byte === part.bytes[offset - part.offset + index]);

/** Returns which values the chunks would change in an image, by the offsets of the values. */
function changedValueOffsets(image: readonly number[], chunks: readonly Chunk[]): Set<number> {
  const wholeImage = { offset: 0, bytes: image };
  const changedChunks = chunks.filter((chunk) => !containsChunk(wholeImage, chunk));
  return new Set(changedChunks.map(({ valueOffset }) => valueOffset));
}

/** Returns the first chunks, as many as fit into one report. There can't be gaps between the bytes of a report. */
export function chunksForNextReport(chunks: readonly Chunk[]): Chunk[] {
  const chunksOfReport: Chunk[] = [];
  const start = chunks[0]?.offset ?? 0;
  let end = start;
  for (const chunk of chunks) {
    const hasGapBefore = chunk.offset !== end;
    const isTooLong = endOf(chunk) - start > MAX_BYTES_PER_REPORT;
    if (hasGapBefore || isTooLong) break;
    chunksOfReport.push(chunk);
    end = endOf(chunk);
  }
  return chunksOfReport;
}

/**
 * Moves the polling rate behind the other values of a profile. Some controllers restart when they get another rate, and
 * lose what is sent after it. Images with lights have another value at this offset, which can also be sent last.
 */
function movePollingRateToEnd(chunks: readonly Chunk[]): Chunk[] {
  const isPollingRate = ({ offset }: Chunk): boolean => offset === POLLING_RATE_OFFSET;
  return [...chunks.filter((chunk) => !isPollingRate(chunk)), ...chunks.filter(isPollingRate)];
}

/** Joins chunks into one part of an image. There must be no gaps between them. */
export const joinChunks = (chunks: readonly Chunk[]): ImagePart => ({
  offset: chunks[0]!.offset,
  bytes: chunks.flatMap(({ bytes }) => bytes),
});

/** What is known of the image in a slot, and the writes to it that are still pending. */
export class SlotImage {
  readonly #pendingWrites = new Set<PendingWrite>();
  /** The offsets of bytes that were sent, but that the controller may or may not have stored. */
  readonly #perhapsStoredOffsets = new Set<number>();

  constructor(
    /** The image as the controller has confirmed it, without pending writes. */
    private readonly confirmedImage: number[],
    /** The lengths of all values in the image, in order. */
    private readonly valueSizes: readonly number[],
  ) {}

  /** The image that the controller will hold once all pending writes are confirmed. */
  get expectedImage(): number[] {
    const image = [...this.confirmedImage];
    for (const { chunks } of this.#pendingWrites)
      for (const { offset, bytes } of chunks) image.splice(offset, bytes.length, ...bytes);
    return image;
  }

  get pendingWrites(): PendingWrite[] {
    return [...this.#pendingWrites];
  }

  /**
   * Begins a write that sends the values in which `image` differs from `expectedImage`. Older writes no longer send
   * these values.
   *
   * Pass an `assumedImage` for a change that must be stored in any case, such as a reset. The write then also sends the
   * values that differ from that image, and from the one that is left if older writes fail.
   */
  beginWrite(image: readonly number[], assumedImage?: readonly number[]): PendingWrite {
    const chunks = this.#chunksOf(image);
    const newValues = changedValueOffsets(this.expectedImage, chunks);
    for (const olderWrite of this.#pendingWrites) dropValues(olderWrite, newValues);

    const otherPossibleImages = assumedImage ? [assumedImage, this.confirmedImage] : [];
    const sentValues = new Set(newValues);
    for (const possibleImage of otherPossibleImages)
      for (const offset of changedValueOffsets(possibleImage, chunks)) sentValues.add(offset);
    const sentChunks = chunks.filter(({ valueOffset }) => sentValues.has(valueOffset));
    const write: PendingWrite = {
      chunks: movePollingRateToEnd(sentChunks),
      mustBeStored: assumedImage !== undefined,
    };
    this.#pendingWrites.add(write);
    return write;
  }

  /** Ends a write. Its values that the controller hasn't confirmed by now no longer belong to `expectedImage`. */
  endWrite(write: PendingWrite): void {
    this.#pendingWrites.delete(write);
  }

  /**
   * Notes that the controller may have stored these bytes, which were sent. If they are read later, they don't count as
   * a change by the player.
   */
  markPerhapsStored({ offset, bytes }: ImagePart): void {
    for (const index of bytes.keys()) this.#perhapsStoredOffsets.add(offset + index);
  }

  /** Notes that the controller has stored these chunks of a write. */
  confirmChunks(write: PendingWrite, stored: readonly Chunk[]): void {
    for (const chunk of stored) this.#confirm(chunk);
    write.chunks = write.chunks.filter((chunk) => !stored.includes(chunk));
  }

  /**
   * Takes over a part of the image that was just read from the controller. `overruledWrites` no longer send the values
   * that the player has changed on the controller itself.
   */
  applyReading(reading: ImagePart, overruledWrites: readonly PendingWrite[]): void {
    const valuesOfPlayer = this.#valuesSetByPlayer(reading);
    for (const write of overruledWrites) dropValues(write, valuesOfPlayer);
    this.#confirm(reading);
  }

  /** Returns which values the player has changed on the controller, by the offsets of the values. */
  #valuesSetByPlayer({ offset, bytes }: ImagePart): Set<number> {
    const imageOfPlayer = [...this.confirmedImage];
    for (const [index, byte] of bytes.entries()) {
      // Such a byte can also differ because the controller has stored what the program sent.
      const isPerhapsStored = this.#perhapsStoredOffsets.has(offset + index);
      if (!isPerhapsStored) imageOfPlayer[offset + index] = byte;
    }
    return changedValueOffsets(imageOfPlayer, this.#chunksOf(this.confirmedImage));
  }

  /**
   * Takes over what was read from the controller after these chunks had been sent. The write no longer sends the chunks
   * that the controller has stored.
   */
  applyReadBack(reading: ImagePart, write: PendingWrite, sentChunks: readonly Chunk[]): void {
    const storedChunks = sentChunks.filter((chunk) => containsChunk(reading, chunk));
    this.confirmChunks(write, storedChunks);
    // The player may have changed a value before this write began, such as while the controller was asleep. So that
    // change doesn't overrule a write that must be stored in any case.
    const overruledWrites = write.mustBeStored ? [] : [write];
    this.applyReading(reading, overruledWrites);
  }

  /** Notes that the controller holds these bytes. */
  #confirm({ offset, bytes }: ImagePart): void {
    this.confirmedImage.splice(offset, bytes.length, ...bytes);
    for (const index of bytes.keys()) this.#perhapsStoredOffsets.delete(offset + index);
  }

  /** Cuts an image into its values, and those into chunks that fit into one report each. */
  #chunksOf(image: readonly number[]): Chunk[] {
    const chunks: Chunk[] = [];
    let valueOffset = 0;
    for (const size of this.valueSizes) {
      const valueEnd = valueOffset + size;
      for (let offset = valueOffset; offset < valueEnd; offset += MAX_BYTES_PER_REPORT) {
        const chunkEnd = Math.min(offset + MAX_BYTES_PER_REPORT, valueEnd);
        chunks.push({ valueOffset, offset, bytes: image.slice(offset, chunkEnd) });
      }
      valueOffset = valueEnd;
    }
    return chunks;
  }
}

/** Makes a write no longer send the values that begin at these offsets. */
function dropValues(write: PendingWrite, valueOffsets: ReadonlySet<number>): void {
  write.chunks = write.chunks.filter(({ valueOffset }) => !valueOffsets.has(valueOffset));
}
