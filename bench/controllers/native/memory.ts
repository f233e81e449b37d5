import { ControlError } from '../../control/route.ts';
import { highByteFirst } from '../bytes.ts';
import { slotNumbers, type Controller } from '../controller.ts';
import type { Controls } from '../controls.ts';
import { Log } from '../logs.ts';
import { MacroRecording } from '../macro-recording.ts';
import { effects, rgb, type Effect } from '../shared/light-effects.ts';
import { zeros } from '../shared/profile-parts.ts';
import { codeOf, keyOf, mapNativeControls } from './keys.ts';
import { CONTROLLER_KEYS, MACRO_STEP_LENGTH, MAPPING_AT, type RecordKind } from './records.ts';

/** A function that the program has called for a controller. */
interface NativeCall {
  name: string;
  /** The arguments, without the handle of the controller. */
  values: readonly unknown[];
}

/** What differs between the models that the native library configures. */
export interface NativeModel {
  build: 1 | 2;
  /** The kinds of records that the controller has once for all slots. */
  records: Readonly<Record<string, RecordKind>>;
  /** The kinds of records that each slot has. Only controllers with several slots have any. */
  slotRecords?: Readonly<Record<string, RecordKind>>;
  /** Converts a firmware version into the two bytes that the native library returns. */
  versionBytes(version: string): number[];
  /** Connected through a receiver, the controller returns the receiver's firmware version instead of its own. */
  returnsReceiverVersion?: boolean;
  reportsLevelWhileCharging?: boolean;
  /** The unit of the times in a macro, in ms. By default, 1. */
  macroUnit?: number;
  /** How many lights have a colour in the input report. */
  lightCount?: number;
  /** A plain controller accepts these kinds of records, but never returns them. */
  hiddenIfPlain?: readonly string[];
  /** The position of a counter in the input report. It changes whenever the player has changed a setting. */
  changeCounterAt?: number;
  /** Where the input report has the open slot. Undefined if the controller has only one slot. */
  slotAt?: number;
}

/** Modes for input reports: none are sent, or they have the keys as the profile maps them. */
const NO_INPUT = 0;
const MAPPED_INPUT = 2;

/** The number of the panel's light in records. */
const PANEL = 4;
/** The panel's effects, in the order of their numbers in the record LightParam. */
const panelEffects: readonly Effect[] = ['off', 'still', 'breathing', 'colourful', 'rainbow', 'radar'];
/** How much of the rainbow the effect `colourful` shows at once, in per cent. */
const HUE_RANGE = 30;

/** The second byte of the program's reports for build 2. */
const VIBRATE_COMMAND = 4;
const UPDATE_COMMAND = 242;
/** Where the program's reports have the strengths of the motors, by the number of the build. */
const motorPositions = { 1: { leftAt: 4, rightAt: 5 }, 2: { leftAt: 2, rightAt: 4 } } as const;

/** A press of the key plays the macro once. */
const PLAYS_ONCE = [1, 0, 0, 0];
/** The part of a macro's step with the keys that it presses. There is room for four, but a recorded step has one. */
const pressedKeyBytes = (code: number): number[] => [CONTROLLER_KEYS, 1, code, ...zeros(3)];
/** The most targets in the record KeyAdvanceMapping. */
const MAX_TARGETS = 3;

/** Controllers of build 1 tell in the record DPadParam for which key a macro is being recorded: by the key's code. */
const RECORDED_KEY_IN_DPAD_PARAM = 5;
/** Controllers of build 2 tell in the input report for which key a macro is being recorded: by `recordedKeyValues`. */
const RECORDED_KEY_IN_REPORT = 19;
const recordedKeyValues: Readonly<Record<string, number>> = { FL1: 23, FR1: 24 };

/** With this report, controllers of build 1 tell what the player has changed. A byte with one bit set follows. */
const SETTINGS_CHANGED = [5, 10, 13];
const SETTINGS_CHANGED_REPORT_ID = 6;
/** The bit that is set after SETTINGS_CHANGED, by the names of the records that the player has changed. */
const settingsBits: [recordName: RegExp, bit: number][] = [
  [/^(Key|Macro)/, 4],
  [/^Stick/, 1],
  [/^Trigger/, 2],
  [/^Vibrate/, 5],
  [/^(Light|DPad)/, 6],
];
const OTHER_SETTINGS_BIT = 0;

function settingsBitOf(recordName: string): number {
  const match = settingsBits.find(([pattern]) => pattern.test(recordName));
  return match ? match[1] : OTHER_SETTINGS_BIT;
}

/** The names of the slots, in the order of their numbers, which begin with 1. */
const slotNames = Object.keys(slotNumbers).filter((name) => name !== 'Light');

/** Returns the codes of a key's targets from a record KeyAdvanceMapping. Undefined if the key isn't mapped. */
function targetsIn(record: Uint8Array): number[] | undefined {
  const [, storedCount = 0] = record;
  const targetCount = Math.min(storedCount, MAX_TARGETS);
  if (targetCount === 0) return undefined;
  const targetCodes: number[] = [];
  // Each target has two bytes.
  const targets = record.subarray(2, 2 + 2 * targetCount);
  for (let at = 0; at < targets.length; at += 2) {
    const [kind, code = 0] = targets.subarray(at);
    // Targets of other kinds are on a keyboard or a mouse.
    if (kind === CONTROLLER_KEYS) targetCodes.push(code);
  }
  return targetCodes;
}

/** The records that a controller stores for the native library, and what the controller does with them. */
export class NativeMemory {
  /**
   * All records by their names, such as `LightParam`. If there is a record for each item, such as for each key, the
   * item's number follows: `Macro 36`. If each slot has the record, the slot comes first: `Shift Macro 36`.
   */
  readonly records = new Map<string, Uint8Array>();
  readonly calls = new Log<NativeCall>();
  /** The program reads and writes the records of this slot. It can differ from the open slot. */
  accessSlot = 1;
  /** The program sets whether input reports are sent, and which controls they show. */
  inputMode = NO_INPUT;
  #changeCounter = 0;
  #recording: MacroRecording | undefined;

  constructor(
    private readonly controller: Controller,
    readonly model: NativeModel,
  ) {
    this.#addRecords('', model.records);
    for (const slot of slotNames) this.#addRecords(`${slot} `, model.slotRecords ?? {});
  }

  get sendsInput(): boolean {
    return this.inputMode !== NO_INPUT;
  }

  /** The code of the key whose macro is being recorded. Undefined while none is. */
  get recordedKeyCode(): number | undefined {
    return this.#recording && codeOf(this.#recording.key);
  }

  /** Finds a record by its kind and its item, such as a key. Writing to its bytes changes what is stored. */
  find(kind: string, item = 0, slot = this.accessSlot): Uint8Array | undefined {
    const isStoredPerSlot = this.model.slotRecords !== undefined && kind in this.model.slotRecords;
    const name = isStoredPerSlot ? `${slotNames[slot - 1]} ${kind}` : kind;
    // Only some kinds have a record for each item.
    return this.records.get(name) ?? this.records.get(`${name} ${item}`);
  }

  /** Like `find`, for a record that the program wants to read. Plain controllers don't return all records. */
  findReadable(kind: string, item?: number, slot?: number): Uint8Array | undefined {
    const isHidden = this.isPlain && this.model.hiddenIfPlain?.includes(kind);
    return isHidden ? undefined : this.find(kind, item, slot);
  }

  get isPlain(): boolean {
    return this.controller.isPlain;
  }

  /** The position of the item's number in records of this kind. */
  itemPosition(kind: string): number {
    return this.#kindOf(kind)?.itemAt ?? 0;
  }

  reset(kind: string, item: number): void {
    const record = this.find(kind, item);
    if (!record) return;
    record.fill(0);
    record.set(this.#kindOf(kind)!.initialBytes(item));
  }

  /** Writes the controls into the input report. */
  reportControls(heldControls: Controls): void {
    const mappedControls = mapNativeControls(heldControls, (keyCode) => this.#findTargets(keyCode));
    // The reports of build 1 have the controls once: before or after the player's mappings, as the program has chosen.
    const hasOnlyMapped = this.model.build === 1 && this.inputMode === MAPPED_INPUT;
    this.controller.inputReport.setControls(hasOnlyMapped ? mappedControls : heldControls, mappedControls);
  }

  /** Returns red, green and blue of each light on the panel. */
  lights(): number[] {
    const { lightCount = 0 } = this.model;
    const [, hueLow = 0, hueHigh = 0, saturation = 0] = this.find('LightColorHSV', PANEL) ?? [];
    const [brightness = 0, speed = 0, effectNumber = 0] = this.find('LightParam') ?? [];
    const effect = effects[panelEffects[effectNumber] ?? 'off'];
    const sharedInput = {
      time: performance.now(),
      colour: { h: hueHigh * 256 + hueLow, s: saturation, v: 100 },
      brightness,
      speed,
      hueRange: HUE_RANGE,
    };
    const positions = Array.from({ length: lightCount }, (_, index) => index / lightCount);
    return positions.flatMap((position) => rgb(effect({ ...sharedInput, position })));
  }

  /** Handles a report from the program. Returns true if the controller must now disconnect to take firmware. */
  receive(report: Uint8Array): boolean {
    const { build } = this.model;
    const [, command] = report;
    // In build 1, all reports set the motors.
    if (build === 1 || command === VIBRATE_COMMAND) {
      const { leftAt, rightAt } = motorPositions[build];
      this.controller.vibrations.add({ left: report[leftAt]!, right: report[rightAt]! });
      return false;
    }
    return command === UPDATE_COMMAND;
  }

  /** Changes a record as the player would on the controller, which reports that if the record is in the open slot. */
  changeAsPlayer(recordName: string, offset: number, bytes: Uint8Array): void {
    this.records.get(recordName)!.set(bytes, offset);
    // If each slot has the record, its name begins with the slot.
    const [slotName = ''] = recordName.split(' ');
    const isInOtherSlot = slotNames.includes(slotName) && slotNumbers[slotName] !== this.openSlot;
    if (!isInOtherSlot) this.announceChange(recordName);
  }

  /** Opens a slot as the player would on the controller. Throws if the player can't open it. */
  openSlotAsPlayer(slotName: string): void {
    const hasSlots = this.model.slotAt !== undefined;
    if (!hasSlots || !slotNames.includes(slotName))
      throw new ControlError(400, `${this.controller.edition} has no slot "${slotName}"`);
    this.openSlot = slotNumbers[slotName]!;
  }

  /** The number of the open slot, from 1 to 5. */
  get openSlot(): number {
    return this.controller.openSlot;
  }

  set openSlot(slot: number) {
    this.controller.openSlot = slot;
    if (!this.model.slotAt) return;
    // Input reports count the slots from 0.
    this.controller.inputReport.write(this.model.slotAt, [slot - 1]);
    this.controller.connection?.sendInput();
  }

  /** Makes the program read a changed record again. Some models count the changes in their input reports. */
  announceChange(recordName: string): void {
    const { controller, model } = this;
    if (model.changeCounterAt) {
      this.#changeCounter = (this.#changeCounter + 1) & 255;
      controller.inputReport.write(model.changeCounterAt, [this.#changeCounter]);
      controller.connection?.sendInput();
    }
    if (model.build === 1) {
      const report = [...SETTINGS_CHANGED, 1 << settingsBitOf(recordName)];
      controller.connection?.send(report, SETTINGS_CHANGED_REPORT_ID);
    }
    // The record can change how input reports show the controls.
    controller.applyProfile();
  }

  /** Records the pressed keys if a macro is being recorded. Pressing the key that gets the macro ends the recording. */
  followControls({ pressed }: Controls): void {
    if (!this.#recording) return;
    if (pressed.has(this.#recording.key)) this.endRecording();
    else this.#recording.followKeys(pressed);
  }

  /**
   * Starts to record a macro, and drops one that is being recorded. If no key has this code, only ends the recording.
   */
  recordMacro(keyCode: number): void {
    const key = keyOf(keyCode);
    if (!key) return this.endRecording();
    this.#recording = new MacroRecording(key, codeOf);
    this.#reportRecordedKey();
  }

  /** Ends the recording, if there is one, and stores the macro. */
  endRecording(): void {
    const recording = this.#recording;
    this.#recording = undefined;
    this.#reportRecordedKey();
    if (recording) this.#storeMacro(recording);
  }

  /** Lets the program find out for which key a macro is being recorded. 0 stands for no recording. */
  #reportRecordedKey(): void {
    const key = this.#recording?.key ?? '';
    // Controllers of build 1 really have this in the record of the D-pad.
    if (this.model.build === 1) this.find('DPadParam')![RECORDED_KEY_IN_DPAD_PARAM] = codeOf(key) ?? 0;
    else this.controller.inputReport.write(RECORDED_KEY_IN_REPORT, [recordedKeyValues[key] ?? 0]);
  }

  #kindOf(kind: string): RecordKind | undefined {
    return this.model.slotRecords?.[kind] ?? this.model.records[kind];
  }

  /** Stores a recorded macro in the open slot, and makes its key play it. Without any steps, nothing changes. */
  #storeMacro(recording: MacroRecording): void {
    const macroKeyCode = codeOf(recording.key)!;
    const macro = this.find('Macro', macroKeyCode, this.openSlot);
    const steps = recording.finish();
    const [firstStep] = steps;
    if (!macro || !firstStep) return;

    const millisecondsPerUnit = this.model.macroUnit ?? 1;
    /** Converts a time into two bytes, counted from the beginning of the macro. */
    const timeBytes = (time: number): number[] =>
      highByteFirst(Math.round((time - firstStep.pressedAt) / millisecondsPerUnit));
    macro.fill(0);
    const maxSteps = macro.length / MACRO_STEP_LENGTH;
    for (const [index, step] of steps.slice(0, maxSteps).entries()) {
      const { code, pressedAt, releasedAt = pressedAt } = step;
      const times = [...timeBytes(pressedAt), ...timeBytes(releasedAt)];
      const stepBytes = [macroKeyCode, index, ...PLAYS_ONCE, ...pressedKeyBytes(code), ...times];
      macro.set(stepBytes, index * MACRO_STEP_LENGTH);
    }

    // A key only plays its macro if it's mapped to no other keys.
    this.find('KeyMappingHSV', macroKeyCode, this.openSlot)!.fill(0, MAPPING_AT);
    // The program then reads the mapping again, too.
    this.announceChange('Macro');
  }

  /**
   * Returns the codes of the controller's keys to which a key is mapped. [] if it's only mapped to something else, such
   * as a key of the keyboard. Undefined if it isn't mapped.
   */
  #findTargets(keyCode: number): number[] | undefined {
    // Models with the record KeyAdvanceMapping ignore the record KeyMappingHSV.
    const advancedMapping = this.find('KeyAdvanceMapping', keyCode, this.openSlot);
    if (advancedMapping) return targetsIn(advancedMapping);
    const mapping = this.find('KeyMappingHSV', keyCode, this.openSlot);
    if (!mapping) return undefined;
    const [kind, targetCount = 0, ...storedCodes] = mapping.subarray(MAPPING_AT);
    if (kind !== CONTROLLER_KEYS) return [];
    const targetCodes = storedCodes.slice(0, targetCount);
    // In the record KeyMappingHSV, a key that isn't mapped has itself as its only target.
    const isUnmapped = targetCodes.length === 1 && targetCodes[0] === keyCode;
    return isUnmapped ? undefined : targetCodes;
  }

  /** Creates all records of these kinds, as they are after a factory reset. Their names begin with `prefix`. */
  #addRecords(prefix: string, kinds: Readonly<Record<string, RecordKind>>): void {
    for (const [kind, { size, items, initialBytes }] of Object.entries(kinds)) {
      for (const item of items) {
        const record = new Uint8Array(size);
        record.set(initialBytes(item));
        // If there are several records of a kind, the item tells them apart.
        const name = items.length > 1 ? `${kind} ${item}` : kind;
        this.records.set(prefix + name, record);
      }
    }
  }
}
