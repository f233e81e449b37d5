import type { Slot } from '#common/records/profile.ts';
import { ImageReader, type ImageRange } from './image-reader.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import type { Protocol } from './protocol/protocol.ts';
import { changedRange } from './protocol/replies.ts';
import { MOST_TRIES, type ReportLine } from './protocol/report-line.ts';
import { firstRun, joined, SlotImage, type Change } from './slot-image.ts';

/** Brings the pages to what a slot holds, `isSetThere` when the player has changed it on the controller. */
type Show = (slot: Slot, image: readonly number[], isSetThere: boolean) => void;

/** Knows what one controller holds, brings changes to it, and follows those that it makes itself. */
export class ImageSession {
  readonly #reader: ImageReader;
  readonly #images = new Map<Slot, SlotImage>();
  #latestReading?: symbol;

  constructor(
    private readonly line: ReportLine,
    private readonly protocol: Protocol,
    private readonly show: Show,
  ) {
    this.#reader = new ImageReader(line, protocol);
  }

  /** For a turn of the line. The lengths are those of the image's values. Rejects when it does not come whole. */
  async load(slot: Slot, lengths: readonly number[]): Promise<void> {
    const image = await this.#reader.readImage(slot);
    if (!image) throw new Error(`Slot ${slot} did not come whole`);
    this.#images.set(slot, new SlotImage(image, lengths));
  }

  /** With all changes that are on their way. */
  image(slot: Slot): readonly number[] {
    const image = this.#images.get(slot);
    if (!image) throw new Error(`Slot ${slot} has not been read`);
    return image.current;
  }

  /** Brings what differs to the controller, with `other` also what differs from that. True once it has taken all of it. */
  async write(slot: Slot, image: readonly number[], other?: readonly number[]): Promise<boolean> {
    const held = this.#images.get(slot)!;
    const change = held.change(image, other);
    for (let tries = 0; change.pieces.length && tries < MOST_TRIES; tries++) {
      const before = change.pieces.length;
      // A turn for each report lets what is urgent pass between them.
      if (!(await this.line.turn(() => this.#send(slot, change)))) break;
      if (change.pieces.length < before) tries = -1;
    }
    held.end(change);
    this.#tell(slot);
    return !change.pieces.length;
  }

  /** Follows a change that the controller announces. */
  follow(announcement: Uint8Array): void {
    const place = changedRange(announcement, this.protocol);
    if (place) void this.#clarify(place, true);
  }

  /** Follows all that may have changed while the controller was away. Edits pass between the slots. */
  async followAll(): Promise<void> {
    const latest = (this.#latestReading = Symbol());
    for (const [slot, { current }] of this.#images)
      if (latest === this.#latestReading)
        await this.#clarify({ slot, offset: 0, length: current.length }, true, true);
  }

  /** Sends the first parts of a change. False when it can't be known whether they have arrived. */
  async #send(slot: Slot, change: Change): Promise<boolean> {
    const run = firstRun(change.pieces);
    if (!run.length) return true;
    const image = this.#images.get(slot)!;
    const sent = joined(run);
    const [report] = commands.getWriteProfileCommand(slot, sent.offset, sent.bytes) as [Report];
    const isClear = this.line.isClear(report);
    if ((await this.line.ask(report)) && isClear) {
      image.take(change, run);
      return true;
    }
    const place = { slot, offset: sent.offset, length: sent.bytes.length };
    const bytes = await this.#reader.read(place);
    if (bytes) image.check(change, run, { ...sent, bytes });
    else {
      image.doubt(sent);
      void this.#clarify(place);
    }
    return bytes !== undefined;
  }

  /** Resolves when no change is on its way any more. */
  async settled(): Promise<void> {
    const isUnderWay = (): boolean => [...this.#images.values()].some(({ changes }) => changes.length);
    do await this.line.turn(async () => {});
    while (isUnderWay());
  }

  /** Reads a place until it is known. What a controller has announced is newer than all changes until then. */
  async #clarify(place: ImageRange, isSetThere = false, isWhole = false): Promise<void> {
    const { slot, offset } = place;
    // What became of a controller that was away is older than what is on its way there now.
    const older = (isSetThere && !isWhole && this.#images.get(slot)?.changes) || [];
    const read = async (): Promise<true | undefined> => {
      const bytes = await (isWhole ? this.#reader.readImage(slot) : this.#reader.read(place));
      if (bytes) this.#images.get(slot)?.learn({ offset, bytes }, older);
      return bytes && true;
    };
    if (await this.line.untilAnswered(read, !isWhole)) this.#tell(slot, isSetThere);
  }

  #tell(slot: Slot, isSetThere = false): void {
    const image = this.#images.get(slot);
    if (image && !this.line.isClosed) this.show(slot, image.current, isSetThere);
  }
}
