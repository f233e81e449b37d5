import { Calibration } from './calibration.ts';
import { circlingPosition, neutralControls, shiftStick, type Controls, type Stick } from './controls.ts';
import type { Family, NativePart } from './family.ts';
import { Faults } from './faults.ts';
import { InputReport } from './input-report.ts';
import { codeOf, keyOf } from './keys.ts';
import { Log, RecentNumbers } from './logs.ts';
import { MacroRecording } from './macro-recording.ts';
import { mapControls } from './mapping.ts';

/** The numbers by which a controller addresses its images. */
export const slots: Readonly<Record<string, number>> = { 1: 1, 2: 2, 3: 3, 4: 4, Shift: 5, Light: 32 };

export interface Firmware {
  controller: string;
  /** The version of the dongle. Undefined if the controller is connected by cable. */
  dongle?: string;
}

/** The methods of its connection that a controller calls. */
export interface Link {
  /** Sends a report that is neither input nor a reply. */
  send(report: readonly number[], id?: number): void;
  /** Sends an input report immediately, in addition to the regular ones. */
  sendInput(): void;
  /** Call with the report rate of the active profile, in input reports a second, whenever it may have changed. */
  setReportRate(rate: number): void;
  /** Disconnects the controller, which restarts as a drive or as a loader to take firmware. */
  enterUpdateMode(mode: 'drive' | 'loader'): void;
}

/** The state that a real controller keeps when the program is killed. It is passed on to the next process. */
export interface ControllerState {
  memory: ReadonlyMap<string, Uint8Array>;
  activeSlot: number;
  heldFrame: number;
  isPlain: boolean;
  isAsleep: boolean;
  vibration: { left: number; right: number };
  /** The code of the key whose macro is being recorded. Undefined if there is none. */
  recordedKey: number | undefined;
  /** One bit for each part that is being calibrated. Undefined if no calibration is running. */
  partsInCalibration: number | undefined;
}

const BATTERY_LEVEL = 80;
/** Input reports a second, by the number that a profile stores for each. */
const REPORT_RATES = [250, 500, 1000, 2000, 4000, 8000];
const REPORT_RATE_OFFSET = 46;

/** The codes of reports that the controller sends by itself. */
const IMAGE_CHANGED = 15;
const LIGHT_COLOURS = 24;
const RECORDING_STATE = 23;
const recordingStates = { started: 1, ended: 4 };

/** A simulated controller. It keeps its memory and its faults while it is unplugged. */
export class Controller {
  readonly images = new Map<number, Uint8Array>();
  readonly input: InputReport;
  readonly native: NativePart | undefined;
  /** The reports that the controller has received. */
  readonly reports = new Log<{ bytes: Uint8Array }>();
  /** The strengths to which the motors were set. */
  readonly vibrations = new Log<{ left: number; right: number }>();
  /** How long the program took to handle each of the latest input reports, in microseconds. */
  readonly deliveries = new RecentNumbers();
  readonly calibration = new Calibration();
  /** The key frame of the light animation that is shown permanently, counted from 1. 0 while the animation plays. */
  heldFrame = 0;
  faults = new Faults();
  /** A plain controller only sends the replies and reports that the program may rely on. */
  isPlain = false;
  /** While a controller is asleep, it sends neither input nor replies, and what is sent to it gets lost. */
  isAsleep = false;
  /** The versions that the controller reports on its current connection. */
  firmware: Firmware = { controller: '' };
  /** The versions of outdated firmware. What is not in here has the newest version. */
  readonly outdated: Partial<Firmware> = {};
  /** Undefined while the controller is unplugged. */
  link: Link | undefined;
  #activeSlot = 1;
  #controls = neutralControls;
  #recording: MacroRecording | undefined;
  /** The code of the key whose macro is being recorded, as the program has sent it. */
  #recordedKey = 0;
  /** The offsets that were set to correct the centres of the sticks. */
  #centreOffsets = { ls: neutralControls.ls, rs: neutralControls.rs };

  constructor(
    readonly id: string,
    /** The model and its colour, such as V6/White. */
    readonly edition: string,
    readonly family: Family,
  ) {
    this.input = new InputReport(family.input);
    for (const [slot, number] of Object.entries(slots)) {
      const name = slot === 'Shift' ? slot : `Profile ${slot}`;
      const content = slot === 'Light' ? family.lightImage?.() : family.profileImage?.(name);
      if (content) this.images.set(number, Uint8Array.from(content));
    }
    this.native = family.native?.create(this);
    this.#updateInput();
  }

  /** Stops the motors. A recording, a calibration or a preview continues when the controller wakes up. */
  fallAsleep(): void {
    this.isAsleep = true;
    if (this.goingOn.includes('vibration')) this.vibrations.add({ left: 0, right: 0 });
  }

  /**
   * Everything that the controller stores: its images by the names of their slots, or its native records by their own
   * names.
   */
  get memory(): ReadonlyMap<string, Uint8Array> {
    const images = Object.entries(slots).flatMap(([name, number]) => {
      const image = this.images.get(number);
      return image ? [[name, image] as const] : [];
    });
    return this.native?.records ?? new Map(images);
  }

  get controls(): Controls {
    return this.#controls;
  }

  /** Changes how the controls are held. That also wakes the controller. */
  set controls(controls: Controls) {
    this.isAsleep = false;
    this.#controls = controls;
    if (this.#recording && controls.pressed.has(this.#recording.key)) this.#endRecording(true);
    this.#recording?.followKeys(controls.pressed);
    this.calibration.followControls(controls);
    this.native?.followControls(controls);
    this.#updateInput();
    // Sends a report for each change, so that the program sees it however soon the next one follows.
    this.link?.sendInput();
  }

  get state(): ControllerState {
    const { memory, activeSlot, heldFrame, isPlain, isAsleep, calibration } = this;
    const { left, right } = this.vibrations.entries.at(-1) ?? { left: 0, right: 0 };
    return {
      ...{ memory, activeSlot, heldFrame, isPlain, isAsleep },
      vibration: { left, right },
      recordedKey: this.native ? this.native.recordedKey : this.#recording && this.#recordedKey,
      partsInCalibration: calibration.isRunning ? calibration.requestedParts : undefined,
    };
  }

  set state({ memory, activeSlot, heldFrame, isPlain, isAsleep, ...activities }: ControllerState) {
    for (const [name, bytes] of memory) this.memory.get(name)!.set(bytes);
    Object.assign(this, { heldFrame, isPlain, isAsleep });
    (this.native ?? this).activeSlot = activeSlot;
    this.vibrations.add(activities.vibration);
    const { partsInCalibration, recordedKey } = activities;
    if (partsInCalibration !== undefined) this.calibration.start(partsInCalibration);
    if (recordedKey === undefined) return;
    if (this.native) this.native.recordMacro(recordedKey);
    else this.recordMacro(recordedKey, true);
  }

  /** What the program has started on the controller and not ended yet. */
  get goingOn(): string[] {
    const { vibration, recordedKey, partsInCalibration } = this.state;
    const activities = {
      vibration: vibration.left + vibration.right > 0,
      recording: recordedKey !== undefined,
      calibration: partsInCalibration !== undefined,
      preview: this.heldFrame > 0,
      Shift: this.activeSlot === slots.Shift,
    };
    return Object.entries(activities).flatMap(([name, isOn]) => (isOn ? [name] : []));
  }

  get activeSlot(): number {
    return this.#activeSlot;
  }

  set activeSlot(slot: number) {
    this.#activeSlot = slot;
    this.followProfile();
  }

  get reportRate(): number {
    return REPORT_RATES[this.#profile?.[REPORT_RATE_OFFSET] ?? -1] ?? 1000;
  }

  get #profile(): Uint8Array | undefined {
    return this.images.get(this.#activeSlot);
  }

  /** Call when the controller has been connected, with the versions that it reports. */
  connect(firmware: Firmware): void {
    this.firmware = firmware;
    const [charging, level] = this.family.input.battery ?? [];
    if (charging) this.input.write(charging, [firmware.dongle ? 0 : 1]);
    if (level) this.input.write(level, [BATTERY_LEVEL]);
  }

  /** Writes to an image, as the program asks. */
  write(slot: number, offset: number, bytes: Uint8Array): void {
    this.images.get(slot)?.set(bytes, offset);
    this.followProfile();
  }

  /** Reports that the player has changed a part of an image on the controller. */
  announceChange(slot: number, offset: number, length: number): void {
    this.link?.send([IMAGE_CHANGED, slot, offset >> 8, offset & 255, length >> 8, length & 255]);
  }

  /** The current colours of the lights, as they are reported. */
  lights(): number[] {
    if (this.native) return this.native.lights();
    const image = this.images.get(slots.Light!) ?? new Uint8Array();
    const { heldFrame, activeSlot: slot } = this;
    return this.family.lights(image, { time: performance.now(), heldFrame, slot });
  }

  /** Advances what changes over time: the lights, and a calibration with circling sticks. */
  advance(): void {
    const { lights, calibration } = this.family.input;
    const colours = this.lights();
    if (lights) this.input.write(lights, colours);
    else if (!this.native) this.link?.send([LIGHT_COLOURS, ...colours]);
    const circlingStick = circlingPosition();
    this.calibration.followControls({
      ...this.#controls,
      ...(this.#controls.circle && { ls: circlingStick, rs: circlingStick }),
    });
    if (calibration) this.input.write(calibration, this.calibration.statusBytes(this.isPlain));
  }

  /** Starts or ends the recording of a macro, as the program asks. Pressing the macro's own key ends it, too. */
  recordMacro(code: number, isRecording: boolean): void {
    const { keys, input } = this.family;
    if (!isRecording || !keys) return this.#endRecording();
    const key = input.macro?.values ? keys.functionKeys[code - 1] : keyOf(code, keys);
    if (!key || !keys.functionKeys.includes(key)) return;
    this.#recording = new MacroRecording(key, (name) => codeOf(name, keys) || undefined);
    this.#recordedKey = code;
    this.#reportRecording(code, recordingStates.started, false);
  }

  /** Corrects the centre of a stick by an offset. */
  shiftCentre(stick: 'ls' | 'rs', offset: Stick): void {
    this.#centreOffsets = { ...this.#centreOffsets, [stick]: shiftStick(this.#centreOffsets[stick], offset) };
    this.#updateInput();
  }

  #endRecording(isByPlayer = false): void {
    const { keys } = this.family;
    if (!this.#recording || !keys) return;
    const changedRange = this.#profile && this.#recording.writeTo(this.#profile, keys);
    this.#recording = undefined;
    this.#reportRecording(0, recordingStates.ended, isByPlayer);
    if (changedRange) this.announceChange(this.#activeSlot, changedRange.offset, changedRange.length);
  }

  /** Reports the state of the recording. A plain controller only reports what the program hasn't asked for itself. */
  #reportRecording(code: number, state: number, isByPlayer: boolean): void {
    const { macro } = this.family.input;
    if (macro) this.input.write(macro.at, [macro.values?.[code - 1] ?? code]);
    else if (isByPlayer || !this.isPlain) this.link?.send([RECORDING_STATE, code, 0, state]);
  }

  /** Applies the active profile to the input and its report rate. */
  followProfile(): void {
    this.#updateInput();
    this.link?.setReportRate(this.reportRate);
  }

  /** Writes the controls into the input report, with the corrected centres of the sticks. */
  #updateInput(): void {
    const { ls, rs } = this.#controls;
    const controls = {
      ...this.#controls,
      ls: shiftStick(ls, this.#centreOffsets.ls),
      rs: shiftStick(rs, this.#centreOffsets.rs),
    };
    if (this.native) return this.input.setControls(...this.native.reportedControls(controls));
    const { keys } = this.family;
    const profile = this.#profile;
    const gameControls = profile && keys ? mapControls(controls, profile, keys) : controls;
    this.input.setControls(controls, gameControls);
  }
}
