import { sleep } from '#common/times.ts';
import { executeCommand } from './commands.ts';
import type { Controller, Link } from './controller.ts';
import { circlingPosition } from './controls.ts';
import { repeat } from './repeat.ts';

/** Receives the reports of a controller, for a handle that has opened it. */
export interface ReportListener {
  onReport(bytes: Buffer): void;
  onDisconnect(): void;
}

const REPORT_ID = 15;
const REPLY_ID = 16;
const REPORT_LENGTH = 64;
const UNUSED_BYTE = 0xee;
const USB_MODE_CHANGED = 224;
/** How long a report takes to arrive, in ms. */
const TRANSFER_TIME = 1;
/** How long the controller keeps running before it restarts in another USB mode, in ms. */
const RESTART_DELAY = 100;
/** How often the lights and the calibration are updated. */
const UPDATES_PER_SECOND = 50;
/** The most input reports a second in the USB full-speed mode. For more, the controller needs the high-speed mode. */
const MAX_FULL_SPEED_RATE = 1000;

/**
 * A controller's USB connection, from plugging it in to unplugging it. Passes reports between the controller and the
 * handles that have opened it.
 */
export class Connection implements Link {
  isDisconnected = false;
  readonly #listeners = new Set<ReportListener>();
  #cancelInput: (() => void) | undefined;
  #reportRate: number;
  /**
   * The report rate in the active profile. If it needs another USB mode, the controller only reaches it after a
   * restart.
   */
  #profileRate: number;
  /** The replies that have not arrived yet, in the order in which they were sent. They never overtake each other. */
  readonly #pendingReplies: (readonly number[])[] = [];
  #lastArrival = 0;

  constructor(
    readonly controller: Controller,
    /** A report rate that overrides the one in the profile, in input reports a second. */
    private readonly fixedRate: number | undefined,
    readonly port: {
      restart(): void;
      /** Replaces outdated firmware by the newest version. */
      installNewestFirmware(): void;
      enterUpdateMode(mode?: 'drive' | 'loader'): void;
    },
  ) {
    this.#profileRate = controller.reportRate;
    this.#reportRate = fixedRate ?? this.#profileRate;
    controller.link = this;
  }

  addListener(listener: ReportListener): void {
    if (this.isDisconnected) return listener.onDisconnect();
    this.#listeners.add(listener);
    this.#cancelInput ??= this.#startInput();
  }

  removeListener(listener: ReportListener): void {
    this.#listeners.delete(listener);
    if (!this.#listeners.size) this.#stopInput();
  }

  /** Sends a report to the controller. Fails if the cable is pulled during the transfer. */
  async write(bytes: Uint8Array): Promise<void> {
    await sleep(TRANSFER_TIME);
    if (this.isDisconnected) throw new Error('Cannot write to hid device: The device is not connected.');
    const { native } = this.controller;
    if ((!native && bytes[0] !== REPORT_ID) || bytes.length > REPORT_LENGTH)
      throw new Error('Cannot write to hid device: The parameter is incorrect.');
    if (this.controller.isAsleep) return;
    this.controller.reports.add({ bytes });
    const report = new Uint8Array(REPORT_LENGTH);
    report.set(bytes);
    if (native) return native.receive(report) ? this.enterUpdateMode() : undefined;
    const reply = executeCommand(this.controller, report);
    if (reply) this.#sendReply(reply);
  }

  setReportRate(rate: number): void {
    if (rate === this.#profileRate) return;
    this.#profileRate = rate;
    const isSameUsbMode = rate > MAX_FULL_SPEED_RATE === this.#reportRate > MAX_FULL_SPEED_RATE;
    if (isSameUsbMode) {
      this.#reportRate = rate;
      this.#stopInput();
      if (this.#listeners.size) this.#cancelInput = this.#startInput();
      return;
    }
    setTimeout(() => {
      if (!this.controller.isPlain) this.send([USB_MODE_CHANGED]);
      this.port.restart();
    }, RESTART_DELAY);
  }

  enterUpdateMode(mode?: 'drive' | 'loader'): void {
    this.port.enterUpdateMode(mode);
  }

  send(report: readonly number[], id = REPLY_ID): void {
    const { isPlain, native } = this.controller;
    // The unused bytes of a report can have any value, so those of a plain controller aren't 0.
    const bytes = Buffer.alloc(REPORT_LENGTH, isPlain && !native ? UNUSED_BYTE : 0);
    bytes.set([id, ...report]);
    this.#deliver(bytes);
  }

  sendInput(): void {
    if (!this.controller.native?.isSilent) this.#deliver(this.controller.input.current);
  }

  /** Disconnects, and returns a new connection of the same controller. */
  replace(): Connection {
    this.disconnect();
    return new Connection(this.controller, this.fixedRate, this.port);
  }

  disconnect(): void {
    this.isDisconnected = true;
    this.#stopInput();
    for (const listener of this.#listeners) listener.onDisconnect();
    this.#listeners.clear();
    this.controller.link = undefined;
  }

  #sendReply(reply: readonly number[]): void {
    const { faults } = this.controller;
    const copies = faults.nextCopies();
    const now = performance.now();
    this.#lastArrival = Math.max(this.#lastArrival, now + TRANSFER_TIME + faults.delayMs);
    this.#pendingReplies.push(...Array<readonly number[]>(copies).fill(reply));
    setTimeout(() => {
      for (const pendingReply of this.#pendingReplies.splice(0, copies)) this.send(pendingReply);
    }, this.#lastArrival - now);
  }

  #deliver(report: Buffer): void {
    if (this.controller.isAsleep) return;
    for (const listener of this.#listeners) listener.onReport(report);
  }

  /** Sends input reports regularly. Returns a function that stops them. */
  #startInput(): () => void {
    const { controller } = this;
    // Each update is reported at least twice.
    const cancelUpdates = repeat(Math.min(UPDATES_PER_SECOND, this.#reportRate / 2), () =>
      controller.advance(),
    );
    const cancelReports = repeat(this.#reportRate, () => {
      if (controller.controls.circle) controller.input.moveSticks(circlingPosition());
      this.sendInput();
    });
    return () => {
      cancelUpdates();
      cancelReports();
    };
  }

  #stopInput(): void {
    this.#cancelInput?.();
    this.#cancelInput = undefined;
  }
}
