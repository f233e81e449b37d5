import { Calibration } from './calibration.ts';
import { atRest, circling, shifted, type Controls, type Stick } from './controls.ts';
import type { Family, NativeSide } from './family.ts';
import { Faults } from './faults.ts';
import { InputReport } from './input-report.ts';
import { codeOf, keyOf } from './keys.ts';
import { Log, Recent } from './logs.ts';
import { MacroRecording } from './macro-recording.ts';
import { mapped } from './mapping.ts';

/** The numbers under which a controller keeps its images. */
export const slots: Readonly<Record<string, number>> = { 1: 1, 2: 2, 3: 3, 4: 4, Shift: 5, Light: 32 };

export interface Firmware {
  controller: string;
  /** Only while it is connected through a dongle. */
  dongle?: string;
}

/** What a controller is connected by. */
export interface Link {
  /** Sends what is neither input nor an answer. */
  send(report: readonly number[], id?: number): void;
  /** Sends an input report at once. */
  reportInput(): void;
  /** The active profile asks for so many input reports a second. */
  setReportRate(rate: number): void;
  /** It leaves, and comes back for it as something else. */
  takeFirmware(mode: 'drive' | 'loader'): void;
}

/** What outlives the process that it is simulated in. */
export interface ControllerState {
  memory: ReadonlyMap<string, Uint8Array>;
  activeSlot: number;
  heldFrame: number;
  isPlain: boolean;
  isAsleep: boolean;
  vibration: { left: number; right: number };
  /** The code of the key whose macro is recorded, and the bits of what is calibrated. */
  recorded: number | undefined;
  calibrated: number | undefined;
}

const BATTERY = 80;
/** Input reports a second, in the order of the profiles' numbers for them. */
const REPORT_RATES = [250, 500, 1000, 2000, 4000, 8000];
const REPORT_RATE_AT = 46;

const CHANGED = 15;
const COLOURS = 24;
const RECORDING = 23;
const recordingStates = { begun: 1, ended: 4 };

/** The thing itself. Unplugged, it keeps its memory and its faults. */
export class Controller {
  readonly images = new Map<number, Uint8Array>();
  readonly input: InputReport;
  readonly native: NativeSide | undefined;
  readonly reports = new Log<{ bytes: Uint8Array }>();
  readonly vibrations = new Log<{ left: number; right: number }>();
  /** How many microseconds the program took with each input report. */
  readonly deliveries = new Recent();
  readonly calibration = new Calibration();
  /** Of the light animation, counted from 1, or 0 while it plays. */
  heldFrame = 0;
  faults = new Faults();
  /** Answers and tells no more than it must. */
  isPlain = false;
  /** Neither input nor answers come from it, and what is sent to it gets lost. */
  isAsleep = false;
  firmware: Firmware = { controller: '' };
  /** Old versions, in place of the newest. */
  readonly outdated: Partial<Firmware> = {};
  link: Link | undefined;
  #activeSlot = 1;
  #controls = atRest;
  #recording: MacroRecording | undefined;
  #recordedCode = 0;
  /** How far the sticks' centres were moved. */
  #centres = { ls: atRest.ls, rs: atRest.rs };

  constructor(
    readonly id: string,
    /** Model and colour, such as V6/White. */
    readonly edition: string,
    readonly family: Family,
  ) {
    this.input = new InputReport(family.input);
    for (const [slot, number] of Object.entries(slots)) {
      const name = slot === 'Shift' ? slot : `Profile ${slot}`;
      const image = slot === 'Light' ? family.lightImage?.() : family.profileImage?.(name);
      if (image) this.images.set(number, Uint8Array.from(image));
    }
    this.native = family.native?.create(this);
    this.#showControls();
  }

  /** What else goes on in it goes on when it is awake. */
  fallAsleep(): void {
    this.isAsleep = true;
    if (this.goingOn.includes('vibration')) this.vibrations.add({ left: 0, right: 0 });
  }

  /** All that it remembers, by slot or by the name of each record. */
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

  /** Whoever takes it in hand wakes it. */
  set controls(controls: Controls) {
    this.isAsleep = false;
    this.#controls = controls;
    if (this.#recording && controls.pressed.has(this.#recording.key)) this.#endRecording(true);
    this.#recording?.listen(controls.pressed);
    this.calibration.watch(controls);
    this.native?.watch(controls);
    this.#showControls();
    // However soon the next movement follows, the program sees this one.
    this.link?.reportInput();
  }

  get state(): ControllerState {
    const { memory, activeSlot, heldFrame, isPlain, isAsleep, calibration } = this;
    const { left, right } = this.vibrations.entries.at(-1) ?? { left: 0, right: 0 };
    return {
      ...{ memory, activeSlot, heldFrame, isPlain, isAsleep },
      vibration: { left, right },
      recorded: this.native ? this.native.recorded : this.#recording && this.#recordedCode,
      calibrated: calibration.isOn ? calibration.bits : undefined,
    };
  }

  set state({ memory, activeSlot, heldFrame, isPlain, isAsleep, ...goingOn }: ControllerState) {
    for (const [name, bytes] of memory) this.memory.get(name)!.set(bytes);
    Object.assign(this, { heldFrame, isPlain, isAsleep });
    (this.native ?? this).activeSlot = activeSlot;
    this.vibrations.add(goingOn.vibration);
    if (goingOn.calibrated !== undefined) this.calibration.begin(goingOn.calibrated);
    if (goingOn.recorded === undefined) return;
    if (this.native) this.native.recordMacro(goingOn.recorded);
    else this.recordMacro(goingOn.recorded, true);
  }

  /** What was begun and has not ended. */
  get goingOn(): string[] {
    const { vibration, recorded, calibrated } = this.state;
    const all = {
      vibration: vibration.left + vibration.right > 0,
      recording: recorded !== undefined,
      calibration: calibrated !== undefined,
      preview: this.heldFrame > 0,
      Shift: this.activeSlot === slots.Shift,
    };
    return Object.entries(all).flatMap(([name, isOn]) => (isOn ? [name] : []));
  }

  get activeSlot(): number {
    return this.#activeSlot;
  }

  set activeSlot(slot: number) {
    this.#activeSlot = slot;
    this.followProfile();
  }

  get reportRate(): number {
    return REPORT_RATES[this.#profile?.[REPORT_RATE_AT] ?? -1] ?? 1000;
  }

  get #profile(): Uint8Array | undefined {
    return this.images.get(this.#activeSlot);
  }

  connect(firmware: Firmware): void {
    this.firmware = firmware;
    const [charging, level] = this.family.input.battery ?? [];
    if (charging) this.input.put(charging, [firmware.dongle ? 0 : 1]);
    if (level) this.input.put(level, [BATTERY]);
  }

  write(slot: number, offset: number, bytes: Uint8Array): void {
    this.images.get(slot)?.set(bytes, offset);
    this.followProfile();
  }

  /** Tells that it changed a part of an image by itself. */
  announceChange(slot: number, offset: number, length: number): void {
    this.link?.send([CHANGED, slot, offset >> 8, offset & 255, length >> 8, length & 255]);
  }

  /** What the lights show at this moment. */
  lights(): number[] {
    if (this.native) return this.native.lights();
    const image = this.images.get(slots.Light!) ?? new Uint8Array();
    const { heldFrame, activeSlot: slot } = this;
    return this.family.lights(image, { time: performance.now(), heldFrame, slot });
  }

  /** Whatever goes on by itself takes its next step. */
  step(): void {
    const { lights, calibration } = this.family.input;
    const colours = this.lights();
    if (lights) this.input.put(lights, colours);
    else if (!this.native) this.link?.send([COLOURS, ...colours]);
    const stick = circling();
    this.calibration.watch({ ...this.#controls, ...(this.#controls.circle && { ls: stick, rs: stick }) });
    if (calibration) this.input.put(calibration, this.calibration.report(this.isPlain));
  }

  /** The program begins and ends it. Pressing the key that gets the macro ends it, too. */
  recordMacro(code: number, isRecording: boolean): void {
    const { keys, input } = this.family;
    if (!isRecording || !keys) return this.#endRecording();
    const key = input.macro?.values ? keys.functionKeys[code - 1] : keyOf(code, keys);
    if (!key || !keys.functionKeys.includes(key)) return;
    this.#recording = new MacroRecording(key, (name) => codeOf(name, keys) || undefined);
    this.#recordedCode = code;
    this.#reportRecording(code, recordingStates.begun, false);
  }

  moveCentre(side: 'ls' | 'rs', by: Stick): void {
    this.#centres = { ...this.#centres, [side]: shifted(this.#centres[side], by) };
    this.#showControls();
  }

  #endRecording(isByKey = false): void {
    const { keys } = this.family;
    if (!this.#recording || !keys) return;
    const changed = this.#profile && this.#recording.store(this.#profile, keys);
    this.#recording = undefined;
    this.#reportRecording(0, recordingStates.ended, isByKey);
    if (changed) this.announceChange(this.#activeSlot, changed.offset, changed.length);
  }

  /** A plain one need not tell the program what that has asked for itself. */
  #reportRecording(code: number, state: number, isNews: boolean): void {
    const { macro } = this.family.input;
    if (macro) this.input.put(macro.at, [macro.values?.[code - 1] ?? code]);
    else if (isNews || !this.isPlain) this.link?.send([RECORDING, code, 0, state]);
  }

  /** Does from now on what the active profile says. */
  followProfile(): void {
    this.#showControls();
    this.link?.setReportRate(this.reportRate);
  }

  #showControls(): void {
    const { keys } = this.family;
    const { ls, rs } = this.#controls;
    const controls = {
      ...this.#controls,
      ls: shifted(ls, this.#centres.ls),
      rs: shifted(rs, this.#centres.rs),
    };
    const profile = this.#profile;
    const seen = profile && keys ? mapped(controls, profile, keys) : controls;
    this.input.show(...(this.native?.show(controls) ?? ([controls, seen] as const)));
  }
}
