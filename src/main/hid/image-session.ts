import type { Slot } from '#common/records/profile.ts';
import { ImageReader, type ImageRange } from './image-reader.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import type { Protocol } from './protocol/protocol.ts';
import { changedRange } from './protocol/replies.ts';
import { MAX_TRIES, type ReportQueue } from './protocol/report-queue.ts';
import { chunksForNextReport, joinChunks, SlotImage, type PendingWrite } from './slot-image.ts';

/** Shows an image on the pages. `isSetOnController`: the player has changed the image on the controller itself. */
type ShowImage = (slot: Slot, image: readonly number[], isSetOnController: boolean) => void;

/**
 * Why a range is read again: a write to it may have failed, the controller has announced a change, or the controller
 * was disconnected or asleep and may have changed meanwhile.
 */
type RereadReason = 'uncertain write' | 'announcement' | 'reconnection';

/** Knows the images that one controller stores, writes changes to them, and follows those made on the controller. */
export class ImageSession {
  readonly #reader: ImageReader;
  readonly #images = new Map<Slot, SlotImage>();
  #latestReread?: symbol;

  constructor(
    private readonly queue: ReportQueue,
    private readonly protocol: Protocol,
    private readonly showImage: ShowImage,
  ) {
    this.#reader = new ImageReader(queue, protocol);
  }

  /**
   * Reads the image of a slot for the first time. Rejects if the controller doesn't send all of it. Call only within an
   * operation of the queue.
   */
  async load(slot: Slot, valueLengths: readonly number[]): Promise<void> {
    const image = await this.#reader.readImage(slot);
    if (!image) throw new Error(`Slot ${slot} did not come whole`);
    this.#images.set(slot, new SlotImage(image, valueLengths));
  }

  /** The image that a slot will hold after all pending writes. */
  image(slot: Slot): readonly number[] {
    const image = this.#images.get(slot);
    if (!image) throw new Error(`Slot ${slot} has not been read`);
    return image.current;
  }

  /**
   * Writes the values that are new in an image; `contrast` adds further ones, see `SlotImage.beginWrite`. Resolves to
   * true once the controller has stored all of them, and to false if it doesn't.
   */
  async write(slot: Slot, image: readonly number[], contrast?: readonly number[]): Promise<boolean> {
    const slotImage = this.#images.get(slot)!;
    const write = slotImage.beginWrite(image, contrast);
    let failures = 0;
    while (write.chunks.length && failures < MAX_TRIES) {
      const chunksBefore = write.chunks.length;
      // Each report is an operation of its own, so that urgent ones can go in between.
      const isResultKnown = await this.queue.enqueue(() => this.#sendNextReport(slot, write));
      if (!isResultKnown) break;
      failures = write.chunks.length < chunksBefore ? 0 : failures + 1;
    }
    slotImage.endWrite(write);
    this.#show(slot);
    return !write.chunks.length;
  }

  /** Reads the range again that the controller announces as changed. */
  followAnnouncement(announcement: Uint8Array): void {
    const range = changedRange(announcement, this.protocol);
    if (range) void this.#reread(range, 'announcement');
  }

  /** Reads all images again after a reconnection. Edits can be sent between two of them. */
  async rereadAll(): Promise<void> {
    const reread = (this.#latestReread = Symbol());
    for (const [slot, { current }] of this.#images) {
      // A newer call reads all of them anyway.
      if (reread !== this.#latestReread) return;
      await this.#reread({ slot, offset: 0, length: current.length }, 'reconnection');
    }
  }

  /** Sends the next chunks of a write. Resolves to false if it stays unknown whether the controller has stored them. */
  async #sendNextReport(slot: Slot, write: PendingWrite): Promise<boolean> {
    const chunks = chunksForNextReport(write.chunks);
    if (!chunks.length) return true;
    const slotImage = this.#images.get(slot)!;
    const patch = joinChunks(chunks);
    const [report] = commands.getWriteProfileCommand(slot, patch.offset, patch.bytes) as [Report];
    const canTrustReply = this.queue.canTrustReply(report);
    if ((await this.queue.request(report)) && canTrustReply) {
      slotImage.confirmChunks(write, chunks);
      return true;
    }
    const range = { slot, offset: patch.offset, length: patch.bytes.length };
    const bytes = await this.#reader.readRange(range);
    if (bytes) slotImage.verifyChunks(write, chunks, { offset: patch.offset, bytes });
    else {
      slotImage.markStale(patch);
      void this.#reread(range, 'uncertain write');
    }
    return bytes !== undefined;
  }

  /** Resolves when no write is pending any more. */
  async settled(): Promise<void> {
    const hasPendingWrites = (): boolean =>
      [...this.#images.values()].some(({ pendingWrites }) => pendingWrites.length);
    // An empty operation ends after those that are enqueued now.
    do await this.queue.enqueue(async () => {});
    while (hasPendingWrites());
  }

  /** Reads a range, as often as it takes until the controller replies, and shows the result. */
  async #reread(range: ImageRange, reason: RereadReason): Promise<void> {
    const { slot, offset } = range;
    const isWholeImage = reason === 'reconnection';
    // An announced change is newer than the writes that are pending now. What happened before a reconnection is older.
    const olderWrites = (reason === 'announcement' && this.#images.get(slot)?.pendingWrites) || [];
    const read = async (): Promise<true | undefined> => {
      const bytes = await (isWholeImage ? this.#reader.readImage(slot) : this.#reader.readRange(range));
      if (!bytes) return undefined;
      this.#images.get(slot)?.applyReading({ offset, bytes }, olderWrites);
      return true;
    };
    const isRead = await this.queue.retryUntilResult(read, !isWholeImage);
    if (isRead) this.#show(slot, reason !== 'uncertain write');
  }

  #show(slot: Slot, isSetOnController = false): void {
    const slotImage = this.#images.get(slot);
    if (slotImage && !this.queue.isClosed) this.showImage(slot, slotImage.current, isSetOnController);
  }
}
