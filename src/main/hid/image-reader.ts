import type { Slot } from '#common/records/profile.ts';
import { EveryOutPacketLength, rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import { imageLength, type Protocol } from './protocol/protocol.ts';
import { imagePart } from './protocol/replies.ts';
import { MOST_TRIES, type ReportLine } from './protocol/report-line.ts';

export interface ImageRange {
  readonly slot: Slot;
  readonly offset: number;
  readonly length: number;
}

/** Reads what one controller holds, however bad the line is. For turns of that line. */
export class ImageReader {
  constructor(
    private readonly line: ReportLine,
    private readonly protocol: Protocol,
  ) {}

  /** Without a result when the controller leaves something out. */
  async readImage(slot: Slot): Promise<number[] | undefined> {
    const image: number[] = [];
    for (const report of commands.getReadProfileCommand(this.protocol, slot)) {
      const place = { slot, offset: image.length, length: report.at(-1)! };
      const answer = this.line.isClear(report) ? await this.#ask(report, place) : undefined;
      const bytes = answer?.length === place.length ? answer : await this.read(place);
      if (!bytes) return undefined;
      image.push(...bytes);
    }
    return image;
  }

  async read({ slot, offset, length }: ImageRange): Promise<number[] | undefined> {
    const found: number[] = [];
    for (let tries = 0; tries < MOST_TRIES && found.length < length; tries++) {
      const rest = { slot, offset: offset + found.length, length: length - found.length };
      const bytes = await this.#ask(this.#reportFor(rest), rest);
      if (!bytes) continue;
      found.push(...bytes);
      tries = -1;
    }
    return found.length < length ? undefined : found;
  }

  /** As much of the place as the answer brings, from its beginning on. */
  async #ask(report: Report, { offset, length }: ImageRange): Promise<number[] | undefined> {
    const reply = await this.line.ask(report);
    if (!reply) return undefined;
    const part = imagePart(reply);
    const bytes = part.bytes.slice(offset - part.offset).slice(0, length);
    return bytes.length ? bytes : undefined;
  }

  /** Asks for the beginning of the place, in a way that no late answer to another report fits. */
  #reportFor({ slot, offset, length }: ImageRange): Report {
    const reading = (from: number, size: number): Report =>
      commands.getRefreshProfileCommandByOffset(slot, from, size)[0]!;
    const usual = reading(offset, length);
    if (this.line.isClear(usual)) return usual;
    const end = imageLength(this.protocol, slot);
    for (let from = offset; from >= 0; from--)
      for (let size = Math.min(EveryOutPacketLength, end - from); from + size > offset; size--) {
        const report = reading(from, size);
        if (this.line.isClear(report)) return report;
      }
    return usual;
  }
}
