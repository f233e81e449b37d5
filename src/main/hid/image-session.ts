import { hidTransport } from './protocol/hid-transport.ts';
import { log } from '../support/log.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import { HeldImages, ImageRead } from './held-images.ts';
import type { ImageSlot, Protocol } from './protocol/protocol.ts';
import { changedRange, imagePart } from './protocol/replies.ts';

interface ImageEvents {
  /** An image was read whole. */
  onRead(slot: ImageSlot, image: readonly number[]): void;
  /** The controller changed an image by itself, and the change has arrived. */
  onRefreshed(slot: ImageSlot, image: readonly number[]): void;
}

/** Reads and writes the images of one controller, and follows the changes that it makes itself. */
export class ImageSession {
  readonly #held = new HeldImages();
  readonly #reads = new Map<ImageSlot, ImageRead>();
  /** Offsets of announced changes that have not arrived. */
  readonly #refreshes = new Map<ImageSlot, Set<number>>();

  constructor(
    private readonly path: string,
    private readonly protocol: Protocol,
    private readonly events: ImageEvents,
  ) {}

  read(slot: ImageSlot): void {
    this.#reads.set(slot, new ImageRead(this.protocol, slot));
    for (const report of commands.getReadProfileCommand(this.protocol, slot)) this.#send(report);
  }

  /** Slots that were asked for and are not whole. */
  unread(): ImageSlot[] {
    return [...this.#reads.keys()];
  }

  held(slot: ImageSlot): readonly number[] | undefined {
    return this.#held.get(slot);
  }

  /** Sends what differs from the image that the controller holds. True once all of it was taken. */
  write(slot: ImageSlot, image: readonly number[]): Promise<boolean> {
    const reports = this.#held.change(slot, image);
    log.debug(`WriteProfile(Index: ${slot}), reports: ${reports.length}`);
    return new Promise((resolve) => {
      let open = reports.length;
      if (!open) resolve(true);
      for (const report of reports)
        hidTransport.writeWithAck(this.path, report, (taken) => {
          if (!taken) this.#held.lose(report);
          if (!taken || --open === 0) resolve(taken);
        });
    });
  }

  receiveRead(reply: Uint8Array): void {
    const { slot, offset, bytes } = imagePart(reply);
    const image = slot && this.#reads.get(slot)?.put(offset, bytes);
    if (!image) return;
    this.#reads.delete(slot);
    this.#held.set(slot, image);
    this.events.onRead(slot, image);
  }

  /** Asks for what the controller says it has changed. */
  refresh(announcement: Uint8Array): void {
    const range = changedRange(announcement, this.protocol);
    if (!range || !this.#held.get(range.slot)) return;
    const awaited = this.#refreshes.get(range.slot) ?? new Set();
    this.#refreshes.set(range.slot, awaited);
    for (const report of commands.getRefreshProfileCommandByOffset(range.slot, range.offset, range.length)) {
      const { offset } = imagePart(report);
      awaited.add(offset);
      this.#send(report, () => awaited.delete(offset));
    }
  }

  receiveRefresh(reply: Uint8Array): void {
    const { slot, offset, bytes } = imagePart(reply);
    const awaited = slot && this.#refreshes.get(slot);
    if (!slot || !awaited?.delete(offset)) return;
    this.#held.put(slot, offset, bytes);
    if (!awaited.size) this.events.onRefreshed(slot, this.#held.get(slot)!);
  }

  #send(report: Report, onLost?: () => void): void {
    hidTransport.writeWithAck(this.path, report, (taken) => taken || onLost?.());
  }
}
