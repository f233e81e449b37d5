import { sleep } from '#common/times.ts';
import { executeCommand } from './commands.ts';
import type { Controller, ControllerConnection } from './controller.ts';
import { circlingPosition } from './controls.ts';
import { repeat } from './repeat.ts';

/** Gets the reports of a controller. Each HID handle that has opened the controller has a listener. */
export interface ReportListener {
  onReport(bytes: Buffer): void;
  onDisconnect(): void;
}

/** What can be done at the USB port of a controller. */
export interface PortActions {
  restartController(): void;
  /** Installs the newest firmware. The controller only reports the new version after a restart. */
  installNewestFirmware(): void;
  /** Disconnects the controller, which then waits for firmware, by default as a drive. */
  enterUpdateMode(mode?: 'drive' | 'loader'): void;
}

/** The first byte of a report from the program, and of a report from the controller that isn't an input report. */
const COMMAND_ID = 15;
const REPLY_ID = 16;
const REPORT_LENGTH = 64;
/** A plain controller sends this in bytes without a meaning, so that the program can't rely on zeros. */
const UNUSED_BYTE = 0xee;
/** The code of the report that announces a restart in another USB mode. */
const USB_MODE_CHANGED = 224;
/** How long a report takes to arrive, in ms. */
const TRANSFER_TIME = 1;
/** How long the controller keeps running before it restarts in another USB mode, in ms. */
const RESTART_DELAY = 100;
/** How often the lights and the progress of a calibration are updated. */
const UPDATES_PER_SECOND = 50;
/** Controllers need a faster USB mode for higher report rates than this. */
const MAX_RATE_IN_SLOW_MODE = 1000;

const needsFastMode = (rate: number): boolean => rate > MAX_RATE_IN_SLOW_MODE;

/** A controller's USB connection, from plugging it in to unplugging it. */
export class Connection implements ControllerConnection {
  isDisconnected = false;
  readonly #listeners = new Set<ReportListener>();
  /** Functions that stop the regular input reports. Empty while none are sent. */
  #stopFunctions: readonly (() => void)[] = [];
  /** The rate at which input reports are sent now, in reports a second. */
  #reportRate: number;
  /** The rate in the profile of the open slot. If it needs the other USB mode, it only applies after a restart. */
  #profileRate: number;
  /** The replies that haven't arrived yet, oldest first. */
  readonly #pendingReplies: (readonly number[])[] = [];
  /** When the newest pending reply will arrive. */
  #lastDueTime = 0;

  /** Connects a controller, which can restart itself through `port`. `fixedRate` overrides its usual report rate. */
  constructor(
    readonly controller: Controller,
    readonly fixedRate: number | undefined,
    readonly port: PortActions,
  ) {
    this.#profileRate = controller.reportRate;
    this.#reportRate = fixedRate ?? this.#profileRate;
    controller.connection = this;
  }

  /** Adds a listener for the controller's reports. Input reports are only sent while there is one. */
  addListener(listener: ReportListener): void {
    if (this.isDisconnected) return listener.onDisconnect();
    this.#listeners.add(listener);
    if (this.#stopFunctions.length === 0) this.#startInput();
  }

  removeListener(listener: ReportListener): void {
    this.#listeners.delete(listener);
    if (this.#listeners.size === 0) this.#stopInput();
  }

  /** Sends a report of the program. Rejects if the system refuses it, or the controller is unplugged meanwhile. */
  async write(bytes: Uint8Array): Promise<void> {
    await sleep(TRANSFER_TIME);
    if (this.isDisconnected) throw new Error('Cannot write to hid device: The device is not connected.');
    // Controllers that the native library configures take reports with other ids.
    const hasWrongId = !this.controller.nativeMemory && bytes[0] !== COMMAND_ID;
    if (hasWrongId || bytes.length > REPORT_LENGTH)
      throw new Error('Cannot write to hid device: The parameter is incorrect.');
    if (this.controller.isAsleep) return;
    this.controller.receivedReports.add({ bytes });
    // The system fills up short reports with zeros.
    const report = new Uint8Array(REPORT_LENGTH);
    report.set(bytes);
    this.#handleReport(report);
  }

  /** Applies the report rate of the open slot's profile. The controller restarts if that needs the other USB mode. */
  setReportRate(profileRate: number): void {
    if (this.fixedRate || profileRate === this.#profileRate) return;
    this.#profileRate = profileRate;
    if (needsFastMode(profileRate) !== needsFastMode(this.#reportRate)) {
      // This connection keeps its rate. After the restart, the next one begins with the rate that the profile then has.
      setTimeout(() => this.#restartInOtherUsbMode(), RESTART_DELAY);
      return;
    }
    this.#reportRate = profileRate;
    this.#stopInput();
    if (this.#listeners.size > 0) this.#startInput();
  }

  enterUpdateMode(mode?: 'drive' | 'loader'): void {
    this.port.enterUpdateMode(mode);
  }

  send(report: readonly number[], id = REPLY_ID): void {
    const { isPlain, nativeMemory } = this.controller;
    const unusedByte = isPlain && !nativeMemory ? UNUSED_BYTE : 0;
    const bytes = Buffer.alloc(REPORT_LENGTH, unusedByte);
    bytes.set([id, ...report]);
    this.#deliver(bytes);
  }

  sendInput(): void {
    const { nativeMemory, inputReport } = this.controller;
    // The native library can turn off the input of its controllers.
    const isInputOn = !nativeMemory || nativeMemory.sendsInput;
    if (isInputOn) this.#deliver(inputReport.current);
  }

  /** Connects the controller again at the same port, and returns the new connection. */
  reconnect(): Connection {
    this.disconnect();
    return new Connection(this.controller, this.fixedRate, this.port);
  }

  disconnect(): void {
    this.isDisconnected = true;
    this.#stopInput();
    for (const listener of this.#listeners) listener.onDisconnect();
    this.#listeners.clear();
    this.controller.connection = undefined;
  }

  /** Lets the controller handle a report from the program, and sends its reply if there is one. */
  #handleReport(report: Uint8Array): void {
    const { nativeMemory } = this.controller;
    // Controllers that the native library configures never reply to HID reports.
    if (nativeMemory) {
      const mustEnterUpdateMode = nativeMemory.receive(report);
      if (mustEnterUpdateMode) this.enterUpdateMode();
      return;
    }
    const reply = executeCommand(this.controller, report);
    if (reply) this.#sendReply(reply);
  }

  #restartInOtherUsbMode(): void {
    // The program must not rely on this announcement.
    if (!this.controller.isPlain) this.send([USB_MODE_CHANGED]);
    this.port.restartController();
  }

  /** Sends a reply with the requested faults: it can arrive late, twice, or not at all. Replies keep their order. */
  #sendReply(reply: readonly number[]): void {
    const { faults } = this.controller;
    // How often the reply arrives: 0 times if it gets lost.
    const copyCount = faults.nextCopyCount();
    for (let copy = 0; copy < copyCount; copy++) this.#pendingReplies.push(reply);
    /** Timers for almost the same time can fire in any order. So each takes replies from the front of the queue. */
    const sendOldestReplies = (): void => {
      for (const oldestReply of this.#pendingReplies.splice(0, copyCount)) this.send(oldestReply);
    };
    const now = performance.now();
    // A reply must not overtake an earlier one that was delayed for longer.
    this.#lastDueTime = Math.max(this.#lastDueTime, now + TRANSFER_TIME + faults.delayMs);
    setTimeout(sendOldestReplies, this.#lastDueTime - now);
  }

  #deliver(report: Buffer): void {
    if (this.controller.isAsleep) return;
    for (const listener of this.#listeners) listener.onReport(report);
  }

  /** Starts to send input reports regularly, at the current report rate. */
  #startInput(): void {
    const { controller } = this;
    const sendReport = (): void => {
      // The tester can let the sticks circle by themselves.
      if (controller.controls.circle) controller.inputReport.moveSticks(circlingPosition());
      this.sendInput();
    };
    // Input reports also have the colours of the lights, which change with every second report at most.
    const updateRate = Math.min(UPDATES_PER_SECOND, this.#reportRate / 2);
    this.#stopFunctions = [
      repeat(updateRate, () => controller.updateLightsAndCalibration()),
      repeat(this.#reportRate, sendReport),
    ];
  }

  #stopInput(): void {
    for (const stop of this.#stopFunctions) stop();
    this.#stopFunctions = [];
  }
}
