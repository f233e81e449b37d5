import type { Slot } from '#common/records/profile.ts';
import {
  EveryOutPacketLength as MAX_BYTES_PER_REPORT,
  rawHidCommandBuilder as reports,
  type Report,
} from './protocol/commands.ts';
import { imageLength, type Protocol } from './protocol/protocol.ts';
import { imagePart } from './protocol/replies.ts';
import { MAX_TRIES, type ReportQueue } from './protocol/report-queue.ts';

export interface ImageRange {
  readonly slot: Slot;
  readonly offset: number;
  readonly length: number;
}

/**
 * Reads images from a controller, and asks again for bytes that got lost on a bad connection. Call its methods only
 * within an operation of the report queue.
 */
export class ImageReader {
  constructor(
    private readonly queue: ReportQueue,
    private readonly protocol: Protocol,
  ) {}

  /** Reads the image of a slot. Resolves to undefined if the controller doesn't send all of it. */
  async readImage(slot: Slot): Promise<number[] | undefined> {
    const image: number[] = [];
    for (const report of reports.getReadProfileCommand(this.protocol, slot)) {
      // The last byte of the report is the number of image bytes that it asks for.
      const range = { slot, offset: image.length, length: report.at(-1)! };
      let bytes = await this.#readAtOnce(range, report);
      // If the only reply is missing or incomplete, the range is read piece by piece.
      bytes ??= await this.readRange(range);
      if (!bytes) return undefined;
      image.push(...bytes);
    }
    return image;
  }

  /**
   * Reads a range with a single report. Resolves to undefined if the reply lacks bytes, or may belong to an earlier
   * report.
   */
  async #readAtOnce(range: ImageRange, report: Report): Promise<number[] | undefined> {
    if (!this.queue.canIdentifyReply(report)) return undefined;
    const bytes = await this.#readNextBytes(range, report);
    return bytes?.length === range.length ? bytes : undefined;
  }

  /**
   * Reads a range of an image. A reply can hold just some of its bytes, so this asks for the rest again and again.
   * Resolves to undefined after `MAX_TRIES` tries in a row that brought no bytes.
   */
  async readRange({ slot, offset, length }: ImageRange): Promise<number[] | undefined> {
    const bytes: number[] = [];
    let failures = 0;
    while (bytes.length < length && failures < MAX_TRIES) {
      const missingRange = { slot, offset: offset + bytes.length, length: length - bytes.length };
      const nextBytes = await this.#readNextBytes(missingRange, this.#identifiableReport(missingRange));
      if (nextBytes) bytes.push(...nextBytes);
      failures = nextBytes ? 0 : failures + 1;
    }
    return bytes.length < length ? undefined : bytes;
  }

  /**
   * Sends a report that reads the start of a range. Resolves to the bytes of the range that the reply holds, or to
   * undefined if there are none.
   */
  async #readNextBytes({ offset, length }: ImageRange, report: Report): Promise<number[] | undefined> {
    const reply = await this.queue.sendForReply(report);
    if (!reply) return undefined;
    const part = imagePart(reply);
    // The reply can begin before the range, as `#identifiableReport` may ask for earlier bytes, too.
    const extraByteCount = offset - part.offset;
    const bytes = part.bytes.slice(extraByteCount, extraByteCount + length);
    return bytes.length ? bytes : undefined;
  }

  /**
   * Returns a report that reads at least the first byte of the range, and whose reply can't be mistaken for a late one.
   * Replies only tell which bytes they hold, so the report may have to ask for a few more or fewer than usual.
   */
  #identifiableReport({ slot, offset, length }: ImageRange): Report {
    // A long range needs several reports. The first one is enough here, as `readRange` then asks for the rest.
    const createReport = (start: number, size: number): Report =>
      reports.getRefreshProfileCommandByOffset(slot, start, size)[0]!;
    const usualReport = createReport(offset, length);
    if (this.queue.canIdentifyReply(usualReport)) return usualReport;
    for (const [start, size] of rangesAround(offset, imageLength(this.protocol, slot))) {
      const otherReport = createReport(start, size);
      if (this.queue.canIdentifyReply(otherReport)) return otherReport;
    }
    // Late replies to all possible reports may still come, so none is better than the usual one.
    return usualReport;
  }
}

/** All ranges of an image that include the byte at `offset`, and that are short enough for one report. */
function* rangesAround(offset: number, imageEnd: number): Generator<[start: number, size: number]> {
  for (let start = offset; start >= 0; start--) {
    const maxSize = Math.min(MAX_BYTES_PER_REPORT, imageEnd - start);
    for (let size = maxSize; start + size > offset; size--) yield [start, size];
  }
}
