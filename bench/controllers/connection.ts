import { sleep } from '#common/times.ts';
import { carryOut } from './commands.ts';
import type { Controller, Link } from './controller.ts';
import { circling } from './controls.ts';
import { repeat } from './repeat.ts';

/** A handle that wants the controller's reports. */
export interface Reader {
  report(bytes: Buffer): void;
  lost(): void;
}

const REPORT_ID = 15;
const REPLY_ID = 16;
const LENGTH = 64;
const NOISE = 0xee;
const USB_MODE_CHANGED = 224;
/** In milliseconds. */
const TRANSFER = 1;
/** So long the controller goes on before it restarts in another USB mode. */
const RESTART_AFTER = 100;
const STEPS_A_SECOND = 50;
/** From more input reports a second on, the controller needs its other USB mode. */
const FULL_SPEED = 1000;

/** The way between a controller and the handles on it, from plugging it in to unplugging it. */
export class Connection implements Link {
  isLost = false;
  readonly #readers = new Set<Reader>();
  #endInput: (() => void) | undefined;
  #reportRate: number;
  /** The one that the profile last asked for. */
  #wishedRate: number;
  /** Answers on their way, in their order: none passes another. */
  readonly #answers: (readonly number[])[] = [];
  #lastArrival = 0;

  constructor(
    readonly controller: Controller,
    /** Input reports a second, whatever the profile says. */
    private readonly fixedRate: number | undefined,
    readonly port: {
      restart(): void;
      /** It has the newest firmware from now on. */
      renew(): void;
      takeFirmware(mode?: 'drive' | 'loader'): void;
    },
  ) {
    this.#wishedRate = controller.reportRate;
    this.#reportRate = fixedRate ?? this.#wishedRate;
    controller.link = this;
  }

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
    await sleep(TRANSFER);
    if (this.isLost) throw new Error('Cannot write to hid device: The device is not connected.');
    const { native } = this.controller;
    if ((!native && bytes[0] !== REPORT_ID) || bytes.length > LENGTH)
      throw new Error('Cannot write to hid device: The parameter is incorrect.');
    if (this.controller.isAsleep) return;
    this.controller.reports.add({ bytes });
    const report = new Uint8Array(LENGTH);
    report.set(bytes);
    if (native) return native.receive(report) ? this.takeFirmware() : undefined;
    const reply = carryOut(this.controller, report);
    if (reply) this.#answer(reply);
  }

  setReportRate(rate: number): void {
    if (rate === this.#wishedRate) return;
    this.#wishedRate = rate;
    if (rate > FULL_SPEED === this.#reportRate > FULL_SPEED) {
      this.#reportRate = rate;
      this.#stopInput();
      if (this.#readers.size) this.#endInput = this.#sendInput();
      return;
    }
    setTimeout(() => {
      if (!this.controller.isPlain) this.send([USB_MODE_CHANGED]);
      this.port.restart();
    }, RESTART_AFTER);
  }

  takeFirmware(mode?: 'drive' | 'loader'): void {
    this.port.takeFirmware(mode);
  }

  send(report: readonly number[], id = REPLY_ID): void {
    const { isPlain, native } = this.controller;
    // What has no meaning can be anything.
    const bytes = Buffer.alloc(LENGTH, isPlain && !native ? NOISE : 0);
    bytes.set([id, ...report]);
    this.#deliver(bytes);
  }

  reportInput(): void {
    if (!this.controller.native?.isSilent) this.#deliver(this.controller.input.current);
  }

  /** Lost, with another one in its place. */
  renewed(): Connection {
    this.lose();
    return new Connection(this.controller, this.fixedRate, this.port);
  }

  lose(): void {
    this.isLost = true;
    this.#stopInput();
    for (const reader of this.#readers) reader.lost();
    this.#readers.clear();
    this.controller.link = undefined;
  }

  #answer(reply: readonly number[]): void {
    const { faults } = this.controller;
    const copies = faults.copies();
    const now = performance.now();
    this.#lastArrival = Math.max(this.#lastArrival, now + TRANSFER + faults.delayMs);
    this.#answers.push(...Array<readonly number[]>(copies).fill(reply));
    setTimeout(() => {
      for (const answer of this.#answers.splice(0, copies)) this.send(answer);
    }, this.#lastArrival - now);
  }

  #deliver(report: Buffer): void {
    if (this.controller.isAsleep) return;
    for (const reader of this.#readers) reader.report(report);
  }

  #sendInput(): () => void {
    const { controller } = this;
    // Each step is told more than once.
    const endSteps = repeat(Math.min(STEPS_A_SECOND, this.#reportRate / 2), () => controller.step());
    const endReports = repeat(this.#reportRate, () => {
      if (controller.controls.circle) controller.input.moveSticks(circling());
      this.reportInput();
    });
    return () => {
      endSteps();
      endReports();
    };
  }

  #stopInput(): void {
    this.#endInput?.();
    this.#endInput = undefined;
  }
}
