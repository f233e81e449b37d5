import { highByteFirst } from './bytes.ts';
import { Calibration } from './calibration.ts';
import { circlingPosition, neutralControls, shiftStick, type Controls, type Stick } from './controls.ts';
import type { Family } from './family.ts';
import { Faults } from './faults.ts';
import { InputReport } from './input-report.ts';
import { codeOf, keyOf } from './keys.ts';
import { Log, RecentNumbers } from './logs.ts';
import { MacroRecording } from './macro-recording.ts';
import { mapControls } from './mapping.ts';
import type { NativeMemory } from './native/memory.ts';

/** The numbers by which commands address the images of the slots. */
export const slotNumbers: Readonly<Record<string, number>> = { 1: 1, 2: 2, 3: 3, 4: 4, Shift: 5, Light: 32 };

/** The firmware versions of a controller and of its receiver. */
export interface Firmware {
  controller: string;
  /** The receiver's version. Undefined on a cable, or if the receiver's firmware can't be updated. */
  receiver?: string;
}

export interface ControllerConnection {
  /** Sends any report but an input report. */
  send(report: readonly number[], id?: number): void;
  /** Sends an input report at once, in addition to the regular ones. */
  sendInput(): void;
  /** Call with the report rate in the profile of the open slot, whenever that may have changed. */
  setReportRate(rate: number): void;
  /** Makes the controller wait for firmware: as a drive, or as a loader, which takes it through its HID interface. */
  enterUpdateMode(mode: 'drive' | 'loader'): void;
}

/** What a controller passes on to the next process when the program is killed. */
export interface ControllerState {
  memory: ReadonlyMap<string, Uint8Array>;
  openSlot: number;
  /** The open slot, or while that is the Shift layer, the slot that was open before. */
  numberedSlot: number;
  heldFrame: number;
  isPlain: boolean;
  isAsleep: boolean;
  vibration: { left: number; right: number };
  /** The program's number for the key whose macro is being recorded. */
  recordedKeyNumber: number | undefined;
  /** The parts that are being calibrated, with a bit for each. Undefined while no calibration is running. */
  partsInCalibration: number | undefined;
}

/** In per cent. */
const BATTERY_LEVEL = 80;
/** In input reports a second. Profiles store the index of their rate in this list. */
const REPORT_RATES = [250, 500, 1000, 2000, 4000, 8000];
const DEFAULT_REPORT_RATE = 1000;
/** Where the image of a profile has the index of its report rate. */
const REPORT_RATE_AT = 46;

/** Codes of reports that the controller sends by itself. */
const IMAGE_CHANGED = 15;
const LIGHT_COLOURS = 24;
const RECORDING_STATE = 23;
const recordingStates = { started: 1, ended: 4 };
/** Reported instead of a key's number when a recording has ended. */
const NO_RECORDING = 0;
/** Reported instead of the number of a changed image when the player has opened another slot. */
const OPEN_SLOT_CHANGED = 48;

/** Returns the image that a slot has after a factory reset. Undefined if the controller stores none for this slot. */
function factoryImage(family: Family, slotName: string): number[] | undefined {
  if (slotName === 'Light') return family.factoryLightImage?.();
  return family.factoryProfileImage?.(slotName === 'Shift' ? 'Shift' : `Profile ${slotName}`);
}

/** A simulated controller. It keeps its memory and its faults while it is unplugged. */
export class Controller {
  /** The images of the slots, by the slots' numbers. Empty if the native library configures the controller. */
  readonly images = new Map<number, Uint8Array>();
  readonly inputReport: InputReport;
  /** What the controller has instead of images if the native library configures it. */
  readonly nativeMemory: NativeMemory | undefined;
  readonly receivedReports = new Log<{ bytes: Uint8Array }>();
  /** To what strengths the program has set the motors. */
  readonly vibrations = new Log<{ left: number; right: number }>();
  /** How long the program took to handle each input report, in microseconds. */
  readonly handlingTimes = new RecentNumbers();
  readonly calibration = new Calibration();
  /** The frame of the light animation that is shown permanently, from 1. 0 while the animation plays. */
  heldFrame = 0;
  faults = new Faults();
  /** A plain controller only sends the replies and reports that the program may rely on. */
  isPlain = false;
  /** While the controller is asleep, it sends nothing, and what is sent to it gets lost. */
  isAsleep = false;
  firmware: Firmware = { controller: '' };
  /** The versions that aren't the newest. Firmware that is missing here has the newest version. */
  readonly outdatedFirmware: Partial<Firmware> = {};
  /** The USB connection. Undefined while the controller is unplugged. */
  connection: ControllerConnection | undefined;
  #openSlot = 1;
  /** The open slot, or while that is the Shift layer, the slot that was open before. */
  #numberedSlot = 1;
  #controls = neutralControls;
  #recording: MacroRecording | undefined;
  /** The program's number for the key that gets the macro. */
  #recordedKeyNumber: number | undefined;
  /** How far the program has moved the centres of the sticks, to correct them. */
  #centreOffsets = { ls: neutralControls.ls, rs: neutralControls.rs };

  constructor(
    readonly id: string,
    /** The model and its colour, such as V6/White. */
    readonly edition: string,
    readonly family: Family,
  ) {
    this.inputReport = new InputReport(family.inputLayout);
    for (const [slotName, slotNumber] of Object.entries(slotNumbers)) {
      const image = factoryImage(family, slotName);
      if (image) this.images.set(slotNumber, Uint8Array.from(image));
    }
    this.nativeMemory = family.createNativeMemory?.(this);
    this.#updateControlsInReport();
  }

  /** Puts the controller to sleep, and stops its motors. A recording or a calibration continues when it wakes up. */
  fallAsleep(): void {
    this.isAsleep = true;
    if (this.goingOn.includes('vibration')) this.vibrations.add({ left: 0, right: 0 });
  }

  /** What the controller stores: its records by their names, or else its images by the names of their slots. */
  get memory(): ReadonlyMap<string, Uint8Array> {
    if (this.nativeMemory) return this.nativeMemory.records;
    const namedImages = Object.entries(slotNumbers).flatMap(([slotName, slotNumber]) => {
      const image = this.images.get(slotNumber);
      return image ? [[slotName, image] as const] : [];
    });
    return new Map(namedImages);
  }

  get controls(): Controls {
    return this.#controls;
  }

  /** Changes how the player holds the controls, which also wakes the controller. */
  set controls(controls: Controls) {
    this.isAsleep = false;
    this.#controls = controls;
    // Pressing the key that gets the macro ends the recording.
    const endsRecording = this.#recording && controls.pressed.has(this.#recording.key);
    if (endsRecording) this.endRecording({ isByPlayer: true });
    this.#recording?.followKeys(controls.pressed);
    this.calibration.followControls(controls);
    this.nativeMemory?.followControls(controls);
    this.#updateControlsInReport();
    // Sends a report at once. A short press of a key could be over before the next regular report.
    this.connection?.sendInput();
  }

  get state(): ControllerState {
    const { calibration } = this;
    const { left, right } = this.vibrations.entries.at(-1) ?? { left: 0, right: 0 };
    return {
      memory: this.memory,
      numberedSlot: this.#numberedSlot,
      openSlot: this.openSlot,
      heldFrame: this.heldFrame,
      isPlain: this.isPlain,
      isAsleep: this.isAsleep,
      vibration: { left, right },
      recordedKeyNumber: this.nativeMemory ? this.nativeMemory.recordedKeyCode : this.#recordedKeyNumber,
      partsInCalibration: calibration.isRunning ? calibration.requestedParts : undefined,
    };
  }

  /** Takes over the state of another controller of the same edition. What was running on that controller continues. */
  set state(state: ControllerState) {
    // A P6S only has the record with its wallpaper once the player has chosen one.
    for (const [name, bytes] of state.memory) {
      const storedBytes = this.memory.get(name);
      if (storedBytes) storedBytes.set(bytes);
      else this.nativeMemory!.records.set(name, bytes);
    }
    this.heldFrame = state.heldFrame;
    this.isPlain = state.isPlain;
    this.isAsleep = state.isAsleep;
    if (this.nativeMemory) this.nativeMemory.openSlot = state.openSlot;
    else {
      this.openSlot = state.numberedSlot;
      // This can be the Shift layer, in which the rate of the slot before it still applies.
      this.openSlot = state.openSlot;
    }
    this.vibrations.add(state.vibration);
    const { partsInCalibration, recordedKeyNumber } = state;
    if (partsInCalibration !== undefined) this.calibration.start(partsInCalibration);
    if (recordedKeyNumber === undefined) return;
    if (this.nativeMemory) this.nativeMemory.recordMacro(recordedKeyNumber);
    else this.startRecording(recordedKeyNumber);
  }

  /** What the program has started on the controller and not ended yet. */
  get goingOn(): string[] {
    const { vibration, recordedKeyNumber, partsInCalibration } = this.state;
    const activities = {
      vibration: vibration.left + vibration.right > 0,
      recording: recordedKeyNumber !== undefined,
      calibration: partsInCalibration !== undefined,
      preview: this.heldFrame > 0,
      Shift: this.openSlot === slotNumbers.Shift,
    };
    return Object.entries(activities).flatMap(([name, isOn]) => (isOn ? [name] : []));
  }

  get openSlot(): number {
    return this.#openSlot;
  }

  /** Opens a slot, whose settings apply from now on. */
  set openSlot(slot: number) {
    this.#openSlot = slot;
    if (slot !== slotNumbers.Shift) this.#numberedSlot = slot;
    this.applyProfile();
  }

  /**
   * In input reports a second. The rate in the Shift layer doesn't count: a controller can't restart in another USB mode
   * whenever the player holds the key for that layer.
   */
  get reportRate(): number {
    const rateIndex = this.images.get(this.#numberedSlot)?.[REPORT_RATE_AT];
    const rate = rateIndex === undefined ? undefined : REPORT_RATES[rateIndex];
    return rate ?? DEFAULT_REPORT_RATE;
  }

  /** The image of the open slot. Undefined if the native library configures the controller. */
  get #openImage(): Uint8Array | undefined {
    return this.images.get(this.#openSlot);
  }

  /** Sets what the controller reports on a new connection: its firmware versions, and the state of its battery. */
  prepareConnection(firmware: Firmware): void {
    this.firmware = firmware;
    const { battery } = this.family.inputLayout;
    if (!battery) return;
    // On a cable, these controllers have no version of a receiver, and are charging.
    const isCharging = !firmware.receiver;
    this.inputReport.write(battery.chargingAt, [isCharging ? 1 : 0]);
    this.inputReport.write(battery.levelAt, [BATTERY_LEVEL]);
  }

  /** Changes an image. If the player has done that on the controller, also call `announceChange`. */
  write(slot: number, offset: number, bytes: Uint8Array): void {
    this.images.get(slot)?.set(bytes, offset);
    this.applyProfile();
  }

  /** Reports to the program which bytes of an image the player has changed on the controller. */
  announceChange(slot: number, offset: number, length: number): void {
    this.connection?.send([IMAGE_CHANGED, slot, ...highByteFirst(offset), ...highByteFirst(length)]);
  }

  /** Opens a slot as the player would on the controller, and reports that to the program. */
  openSlotAsPlayer(slot: number): void {
    this.openSlot = slot;
    this.announceChange(OPEN_SLOT_CHANGED, 0, 0);
  }

  /** The bytes with which the controller reports the current colours of its lights. */
  lights(): number[] {
    if (this.nativeMemory) return this.nativeMemory.lights();
    const lightImage = this.images.get(slotNumbers.Light!) ?? new Uint8Array();
    const { heldFrame, openSlot: slot } = this;
    return this.family.lights(lightImage, { time: performance.now(), heldFrame, slot });
  }

  /** Reports the lights' colours and the state of a calibration. Call this regularly: both change by themselves. */
  updateLightsAndCalibration(): void {
    this.#reportLights();
    this.#reportCalibration();
  }

  /**
   * Starts to record a macro for a function key. Does nothing for other keys. `keyNumber` is the key's code, or in some
   * families its place among the function keys, from 1.
   */
  startRecording(keyNumber: number): void {
    const { keys, inputLayout } = this.family;
    if (!keys) return;
    // Families that count the function keys also have a value for each of them in the input report.
    const countsFunctionKeys = inputLayout.recordedKey?.functionKeyValues !== undefined;
    const key = countsFunctionKeys ? keys.functionKeys[keyNumber - 1] : keyOf(keyNumber, keys);
    if (!key || !keys.functionKeys.includes(key)) return;
    this.#recording = new MacroRecording(key, (pressedKey) => codeOf(pressedKey, keys));
    this.#recordedKeyNumber = keyNumber;
    this.#reportRecording(keyNumber);
  }

  /** Ends the recording, if there is one, and stores the macro in the open slot. */
  endRecording({ isByPlayer = false } = {}): void {
    const { keys } = this.family;
    if (!this.#recording || !keys) return;
    const changedRange = this.#openImage && this.#recording.writeTo(this.#openImage, keys);
    this.#recording = undefined;
    this.#recordedKeyNumber = undefined;
    this.#reportRecording(NO_RECORDING, { isByPlayer });
    if (changedRange) this.announceChange(this.#openSlot, changedRange.offset, changedRange.length);
  }

  /** Moves the centre of a stick, to correct it. */
  shiftCentre(stick: 'ls' | 'rs', offset: Stick): void {
    this.#centreOffsets = { ...this.#centreOffsets, [stick]: shiftStick(this.#centreOffsets[stick], offset) };
    this.#updateControlsInReport();
  }

  /** Reports the colours of the lights: in the input report, or in a separate report. */
  #reportLights(): void {
    const { lightsAt } = this.family.inputLayout;
    const colours = this.lights();
    if (lightsAt) this.inputReport.write(lightsAt, colours);
    else if (!this.nativeMemory) this.connection?.send([LIGHT_COLOURS, ...colours]);
  }

  /** Updates a running calibration, and its status in the input report. */
  #reportCalibration(): void {
    const { calibrationAt } = this.family.inputLayout;
    const circlingStick = circlingPosition();
    const circlingSticks = this.#controls.circle ? { ls: circlingStick, rs: circlingStick } : {};
    this.calibration.followControls({ ...this.#controls, ...circlingSticks });
    if (calibrationAt) this.inputReport.write(calibrationAt, this.calibration.statusBytes(this.isPlain));
  }

  /** Reports that a macro is being recorded for the key with this number. NO_RECORDING reports that it has ended. */
  #reportRecording(keyNumber: number, { isByPlayer = false } = {}): void {
    const { recordedKey } = this.family.inputLayout;
    if (recordedKey) {
      // These input reports always have the key: by its number, or by a value for each function key.
      const { at, functionKeyValues = [] } = recordedKey;
      this.inputReport.write(at, [functionKeyValues[keyNumber - 1] ?? keyNumber]);
      return;
    }
    // All other controllers send a separate report. Plain ones only send it if the player has ended the recording, as
    // the program can't know of that otherwise.
    if (this.isPlain && !isByPlayer) return;
    const state = keyNumber === NO_RECORDING ? recordingStates.ended : recordingStates.started;
    this.connection?.send([RECORDING_STATE, keyNumber, 0, state]);
  }

  /** Applies the settings in the open slot to the input reports. Call this whenever they may have changed. */
  applyProfile(): void {
    this.#updateControlsInReport();
    this.connection?.setReportRate(this.reportRate);
  }

  /** Writes the controls into the input report: before and after the player's mappings. */
  #updateControlsInReport(): void {
    const { ls, rs } = this.#controls;
    // Moves the sticks as far as the program has moved their centres.
    const heldControls = {
      ...this.#controls,
      ls: shiftStick(ls, this.#centreOffsets.ls),
      rs: shiftStick(rs, this.#centreOffsets.rs),
    };
    if (this.nativeMemory) return this.nativeMemory.reportControls(heldControls);
    const { keys } = this.family;
    const image = this.#openImage;
    const mappedControls = image && keys ? mapControls(heldControls, image, keys) : heldControls;
    this.inputReport.setControls(heldControls, mappedControls);
  }
}
