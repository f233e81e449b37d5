import { formatByteToStr, intToHexStr } from '#common/bytes.ts';
import type { Slot } from '#common/records/profile.ts';
import { log } from '../support/log.ts';
import { ImageReader, type ImageRange } from './image-reader.ts';
import { rawHidCommandBuilder as reports, type Report } from './protocol/commands.ts';
import type { Protocol } from './protocol/protocol.ts';
import { changedRange } from './protocol/replies.ts';
import { MAX_TRIES, type ReportQueue } from './protocol/report-queue.ts';
import { chunksForNextReport, joinChunks, SlotImage, type Chunk, type PendingWrite } from './slot-image.ts';

/** Makes the pages show an image. The player may have changed it on the controller if `mayBePlayerChange` is true. */
type ShowImage = (slot: Slot, image: readonly number[], mayBePlayerChange: boolean) => void;

/**
 * Why a part of an image is read again:
 * - `uncertain write`: it's unknown whether the controller has stored what the program sent.
 * - `player change`: the controller has announced that the player changed this part.
 * - `reconnection`: the player may have changed anything while the controller was away.
 */
type RereadReason = 'uncertain write' | 'player change' | 'reconnection';

/** Keeps copies of a controller's images, sends changes to the controller, and reads what the player changes on it. */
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
   * Reads the image of a slot and keeps a copy. Rejects if the controller doesn't send the whole image. Call only
   * within an operation of the report queue.
   */
  async load(slot: Slot, valueSizes: readonly number[]): Promise<void> {
    const image = await this.#reader.readImage(slot);
    if (!image) throw new Error(`Slot ${slot} did not come whole`);
    this.#images.set(slot, new SlotImage(image, valueSizes));
  }

  /** The image that a slot will hold after all pending writes. */
  image(slot: Slot): readonly number[] {
    const image = this.#images.get(slot);
    if (!image) throw new Error(`Slot ${slot} has not been read`);
    return image.expectedImage;
  }

  /**
   * Changes a slot to `image`. Resolves to true once the controller has stored all values, except those that a newer
   * write or the player has replaced meanwhile. Only sends values that differ from the known image, or from an
   * `assumedImage` that the slot may hold instead.
   */
  async write(slot: Slot, image: readonly number[], assumedImage?: readonly number[]): Promise<boolean> {
    const slotImage = this.#images.get(slot)!;
    const write = slotImage.beginWrite(image, assumedImage);
    const isDone = (): boolean => write.chunks.length === 0;
    let failures = 0;
    while (!isDone() && failures < MAX_TRIES) {
      const chunkCountBefore = write.chunks.length;
      // Removes from `write.chunks` what the controller has stored. Each report is an operation of its own, so that
      // urgent ones can run in between.
      const hasAnswered = await this.queue.enqueue(() => this.#sendNextReport(slot, write));
      if (!hasAnswered) break;
      const hasProgressed = write.chunks.length < chunkCountBefore;
      failures = hasProgressed ? 0 : failures + 1;
    }
    // Values that aren't stored by now are given up. The pages then show what the controller has instead.
    slotImage.endWrite(write);
    this.#show(slot, { mayBePlayerChange: false });
    return isDone();
  }

  /** Reads the part of an image that the player has changed. Call when the controller announces such a change. */
  followAnnouncement(announcement: Uint8Array): void {
    const range = changedRange(announcement, this.protocol);
    if (range) void this.#reread(range, 'player change');
  }

  /** Reads all images again after a reconnection. Edits can be sent in between. A new call ends the previous one. */
  async rereadAll(): Promise<void> {
    const thisReread = Symbol('reread');
    this.#latestReread = thisReread;
    for (const [slot, { expectedImage }] of this.#images) {
      if (this.#latestReread !== thisReread) return;
      await this.#reread({ slot, offset: 0, length: expectedImage.length }, 'reconnection');
    }
  }

  /**
   * Sends as many values of a write as fit into one report. Resolves to false if the controller neither confirms them
   * nor lets them be read back.
   */
  async #sendNextReport(slot: Slot, write: PendingWrite): Promise<boolean> {
    const chunks = chunksForNextReport(write.chunks);
    // While this write was waiting in the queue, a newer write may have replaced all its values.
    if (!chunks.length) return true;
    const { offset, bytes } = joinChunks(chunks);
    // The chunks fit into one report, so the list has a single one.
    const [report] = reports.getWriteProfileCommand(slot, offset, bytes) as [Report];
    const address = `Index: ${slot}, Offset: 0x${intToHexStr(offset)}, Length: ${bytes.length}`;
    log.debug(`WriteProfile(${address}) - `, formatByteToStr(bytes));
    const isConfirmed = await this.queue.sendAndConfirm(report);
    if (!isConfirmed) return this.#readBack(slot, write, chunks);
    this.#images.get(slot)!.confirmChunks(write, chunks);
    return true;
  }

  /** Reads back whether the controller has stored chunks that it hasn't confirmed. Resolves to false if that fails. */
  async #readBack(slot: Slot, write: PendingWrite, sentChunks: readonly Chunk[]): Promise<boolean> {
    const slotImage = this.#images.get(slot)!;
    const sentPart = joinChunks(sentChunks);
    const { offset } = sentPart;
    const range = { slot, offset, length: sentPart.bytes.length };
    const storedBytes = await this.#reader.readRange(range);
    if (!storedBytes) {
      slotImage.markPerhapsStored(sentPart);
      void this.#reread(range, 'uncertain write');
      return false;
    }
    slotImage.applyReadBack({ offset, bytes: storedBytes }, write, sentChunks);
    return true;
  }

  /** Resolves once all writes have ended. */
  async settled(): Promise<void> {
    const hasPendingWrites = (): boolean =>
      [...this.#images.values()].some(({ pendingWrites }) => pendingWrites.length);
    // This operation does nothing, but it only runs after all that were enqueued before it.
    do await this.queue.enqueue(async () => {});
    while (hasPendingWrites());
  }

  /** Reads a range of an image again, and retries until that has worked. Then makes the pages show the image. */
  async #reread(range: ImageRange, reason: RereadReason): Promise<void> {
    const { slot, offset } = range;
    const isWholeImage = reason === 'reconnection';
    // The player's change is newer than the writes that are pending now, so they must not undo it. Writes that begin
    // during the reading are newer than the change.
    const pendingWrites = this.#images.get(slot)?.pendingWrites ?? [];
    const overruledWrites = reason === 'player change' ? pendingWrites : [];
    /** Resolves to undefined if reading fails. The queue then calls this function again. */
    const read = async (): Promise<true | undefined> => {
      const bytes = await (isWholeImage ? this.#reader.readImage(slot) : this.#reader.readRange(range));
      if (!bytes) return undefined;
      this.#images.get(slot)?.applyReading({ offset, bytes }, overruledWrites);
      return true;
    };
    // Reading a whole image takes long, so other operations go first.
    const isRead = await this.queue.retryUntilResult(read, { isUrgent: !isWholeImage });
    if (isRead) this.#show(slot, { mayBePlayerChange: reason !== 'uncertain write' });
  }

  #show(slot: Slot, { mayBePlayerChange }: { mayBePlayerChange: boolean }): void {
    const slotImage = this.#images.get(slot);
    if (slotImage && !this.queue.isClosed) this.showImage(slot, slotImage.expectedImage, mayBePlayerChange);
  }
}
