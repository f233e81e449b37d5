import type { Slot } from '#common/records/profile.ts';
import { EveryOutPacketLength, rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import { imageLength, type Protocol } from './protocol/protocol.ts';
import { imagePart } from './protocol/replies.ts';
import { MAX_TRIES, type ReportQueue } from './protocol/report-queue.ts';

/** A range of bytes in the image of a slot. */
export interface ImageRange {
  readonly slot: Slot;
  readonly offset: number;
  readonly length: number;
}

/**
 * Reads images from a controller, and repeats requests whose replies get lost on a bad connection. Call the methods
 * only within an operation of the queue.
 */
export class ImageReader {
  constructor(
    private readonly queue: ReportQueue,
    private readonly protocol: Protocol,
  ) {}

  /** Resolves to undefined if the controller doesn't send all of the image. */
  async readImage(slot: Slot): Promise<number[] | undefined> {
    const image: number[] = [];
    for (const report of commands.getReadProfileCommand(this.protocol, slot)) {
      const range = { slot, offset: image.length, length: report.at(-1)! };
      const part = this.queue.canTrustReply(report) ? await this.#requestRange(report, range) : undefined;
      const bytes = part?.length === range.length ? part : await this.readRange(range);
      if (!bytes) return undefined;
      image.push(...bytes);
    }
    return image;
  }

  /** Resolves to undefined if the controller doesn't send all of the range. */
  async readRange({ slot, offset, length }: ImageRange): Promise<number[] | undefined> {
    const found: number[] = [];
    let failures = 0;
    while (found.length < length && failures < MAX_TRIES) {
      const rest = { slot, offset: offset + found.length, length: length - found.length };
      const bytes = await this.#requestRange(this.#reportFor(rest), rest);
      if (bytes) found.push(...bytes);
      failures = bytes ? 0 : failures + 1;
    }
    return found.length < length ? undefined : found;
  }

  /** Resolves to the first bytes of the range, as many as the reply holds, or to undefined without any. */
  async #requestRange(report: Report, { offset, length }: ImageRange): Promise<number[] | undefined> {
    const reply = await this.queue.request(report);
    if (!reply) return undefined;
    const part = imagePart(reply);
    const bytes = part.bytes.slice(offset - part.offset).slice(0, length);
    return bytes.length ? bytes : undefined;
  }

  /**
   * The report that requests the beginning of a range. A reply repeats the offset and the length that were requested.
   * So if a late reply to the usual report may still come, this one asks for a slightly different range.
   */
  #reportFor({ slot, offset, length }: ImageRange): Report {
    const refresh = (from: number, size: number): Report =>
      commands.getRefreshProfileCommandByOffset(slot, from, size)[0]!;
    const usualReport = refresh(offset, length);
    if (this.queue.canTrustReply(usualReport)) return usualReport;
    const imageEnd = imageLength(this.protocol, slot);
    for (let from = offset; from >= 0; from--)
      for (let size = Math.min(EveryOutPacketLength, imageEnd - from); from + size > offset; size--) {
        const report = refresh(from, size);
        if (this.queue.canTrustReply(report)) return report;
      }
    return usualReport;
  }
}
