import { carryOut, startsUpdate } from './commands.ts';
import type { Controller } from './controller.ts';
import { repeat } from './repeat.ts';

/** A handle that wants the controller's reports. */
export interface Reader {
  report(bytes: Buffer): void;
  lost(): void;
}

const REPORT_ID = 15;
const REPLY_ID = 16;
const LENGTH = 64;
/** In milliseconds. */
const TRANSFER = 1;
const LIGHTS_A_SECOND = 50;
/** A circling stick goes on by its radius in so many milliseconds. */
const CIRCLING = 150;

/** The way between a controller and the handles on it, from plugging it in to unplugging it. */
export class Connection {
  isLost = false;
  readonly #readers = new Set<Reader>();
  #endInput: (() => void) | undefined;

  constructor(
    readonly controller: Controller,
    readonly reportRate: number,
    readonly unplug: () => void,
  ) {}

  addReader(reader: Reader): void {
    if (this.isLost) return reader.lost();
    this.#readers.add(reader);
    this.#endInput ??= this.#sendInput();
  }

  removeReader(reader: Reader): void {
    this.#readers.delete(reader);
    if (!this.#readers.size) this.#stopInput();
  }

  /** A write that is under way when the cable is pulled fails. */
  async write(bytes: Uint8Array): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, TRANSFER));
    if (this.isLost) throw new Error('Cannot write to hid device: The device is not connected.');
    if (bytes[0] !== REPORT_ID || bytes.length > LENGTH)
      throw new Error('Cannot write to hid device: The parameter is incorrect.');
    this.controller.reports.add({ bytes });
    const report = new Uint8Array(LENGTH);
    report.set(bytes);
    if (startsUpdate(report)) return this.unplug();
    const reply = carryOut(this.controller, report);
    if (reply) this.#answer(reply);
  }

  /** Sends what is no live input. */
  send(report: readonly number[]): void {
    const bytes = Buffer.alloc(LENGTH);
    bytes.set([REPLY_ID, ...report]);
    this.#deliver(bytes);
  }

  lose(): void {
    this.isLost = true;
    this.#stopInput();
    for (const reader of this.#readers) reader.lost();
    this.#readers.clear();
  }

  #answer(reply: readonly number[]): void {
    const { faults } = this.controller;
    const copies = faults.copies();
    setTimeout(() => {
      for (let sent = 0; sent < copies; sent++) this.send(reply);
    }, TRANSFER + faults.delayMs);
  }

  #deliver(report: Buffer): void {
    for (const reader of this.#readers) reader.report(report);
  }

  #sendInput(): () => void {
    const { input, family } = this.controller;
    const endLights = repeat(LIGHTS_A_SECOND, () => input.put(family.input.lights, this.controller.lights()));
    const endReports = repeat(this.reportRate, () => {
      if (this.controller.controls.circle) input.turnSticks(performance.now() / CIRCLING);
      this.#deliver(input.current);
    });
    return () => {
      endLights();
      endReports();
    };
  }

  #stopInput(): void {
    this.#endInput?.();
    this.#endInput = undefined;
  }
}
