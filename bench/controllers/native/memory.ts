import { ControlError } from '../../control/route.ts';
import { slots } from '../controller.ts';
import type { Controls } from '../controls.ts';
import type { NativeHost, NativeCall, NativePart } from '../family.ts';
import { Log } from '../logs.ts';
import { MacroRecording } from '../macro-recording.ts';
import { effects, rgb, type Effect } from '../shared/light-effects.ts';
import { codeOf, keyOf, mapControls } from './keys.ts';
import type { RecordKind } from './records.ts';

export interface NativeModel {
  build: 1 | 2;
  records: Readonly<Record<string, RecordKind>>;
  /** The records that each slot has separately. */
  slotRecords?: Readonly<Record<string, RecordKind>>;
  /** Converts a firmware version into the two bytes that the native library returns. */
  version(text: string): number[];
  /** Through a dongle, the controller returns the dongle's firmware version instead of its own. */
  returnsDongleVersion?: boolean;
  /** The controller also reports the battery's level while it is charging. */
  reportsLevelWhileCharging?: boolean;
  /** The unit of the times in a macro, in ms. */
  macroUnit?: number;
  /** The number of lights that are reported. */
  lightCount?: number;
  /** The kinds of records that a plain controller accepts, but never returns. */
  hiddenIfPlain?: readonly string[];
  /** The position of a counter in the input report that changes whenever the player has changed a setting. */
  changeCounterAt?: number;
  /** The position of the active slot in the input report. */
  slotAt?: number;
}

/** Two of the input modes: no input reports, and reports with the keys as the profile maps them. */
const NO_INPUT = 0;
const MAPPED_INPUT = 2;

const PANEL = 4;
/** The effects of the panel's lights, in the order of the modes. */
const panelEffects: readonly Effect[] = ['off', 'still', 'breathing', 'colourful', 'rainbow', 'radar'];
const HUES = 30;
/** In the record DPadParam of build 1, the position of the key whose macro is being recorded. */
const RECORDED_KEY_IN_DPAD_PARAM = 5;
const VIBRATE_COMMAND = 4;
const UPDATE_COMMAND = 242;
const CONTROLLER_KEY = 1;
const MAX_TARGETS = 3;

const RECORDED_KEY_AT = 19;
/** The value in the input report while the macro of this key is being recorded. */
const recordedKeyValues: Readonly<Record<string, number>> = { FL1: 23, FR1: 24 };
const STEP_LENGTH = 16;

/** The report in which the oldest controllers say which kind of settings the player has changed. */
const SETTINGS_CHANGED = [5, 10, 13];
const SETTINGS_CHANGED_REPORT_ID = 6;
const settingsBits: [kind: RegExp, bit: number][] = [
  [/^(Key|Macro)/, 4],
  [/^Stick/, 1],
  [/^Trigger/, 2],
  [/^Vibrate/, 5],
  [/^(Light|DPad)/, 6],
];

const slotNames = Object.keys(slots).filter((name) => name !== 'Light');

/** The records that a controller stores for the native library, and what it does with them. */
export class NativeMemory implements NativePart {
  readonly records = new Map<string, Uint8Array>();
  /** The native functions that were called for this controller. */
  readonly calls = new Log<NativeCall>();
  /** The slot whose records are read and written. It can differ from the active one. */
  accessSlot = 1;
  /** Which controls the input reports show, as the program has set it. */
  inputMode = NO_INPUT;
  #changeCounter = 0;
  #recording: MacroRecording | undefined;

  constructor(
    private readonly controller: NativeHost,
    readonly model: NativeModel,
  ) {
    this.#addRecords('', model.records);
    for (const slot of slotNames) this.#addRecords(`${slot} `, model.slotRecords ?? {});
  }

  get isSilent(): boolean {
    return this.inputMode === NO_INPUT;
  }

  get recordedKey(): number | undefined {
    return this.#recording && codeOf(this.#recording.key);
  }

  /** Finds a record, whose bytes may be changed in place. Undefined if the controller doesn't have it. */
  find(kind: string, item = 0, slot = this.accessSlot): Uint8Array | undefined {
    const isOfSlot = this.model.slotRecords && kind in this.model.slotRecords;
    const prefix = isOfSlot ? `${slotNames[slot - 1]} ` : '';
    return this.records.get(`${prefix}${kind}`) ?? this.records.get(`${prefix}${kind} ${item}`);
  }

  /** Finds a record that the program wants to read. Undefined also if a plain controller never returns it. */
  findReadable(kind: string, item?: number, slot?: number): Uint8Array | undefined {
    return this.isPlain && this.model.hiddenIfPlain?.includes(kind) ? undefined : this.find(kind, item, slot);
  }

  get isPlain(): boolean {
    return this.controller.isPlain;
  }

  /** The position of the item's number in records of this kind. */
  itemPosition(kind: string): number {
    return this.#kindOf(kind)?.itemAt ?? 0;
  }

  reset(kind: string, item: number): void {
    this.find(kind, item)?.fill(0).set(this.#kindOf(kind)!.initialBytes(item));
  }

  reportedControls(controls: Controls): readonly [Controls, Controls] {
    const gameControls = mapControls(controls, (code) => this.#targetsOf(code));
    return this.model.build === 1 && this.inputMode === MAPPED_INPUT
      ? [gameControls, gameControls]
      : [controls, gameControls];
  }

  lights(): number[] {
    const { lightCount = 0 } = this.model;
    const [, low = 0, high = 0, saturation = 0] = this.find('LightColorHSV', PANEL) ?? [];
    const [brightness = 0, speed = 0, mode = 0] = this.find('LightParam') ?? [];
    const settings = Uint8Array.of(...Array(5).fill(brightness), ...Array(4).fill(speed), HUES);
    const moment = {
      time: performance.now(),
      colour: { h: high * 256 + low, s: saturation, v: 100 },
      settings,
    };
    const effect = effects[panelEffects[mode] ?? 'off'];
    return Array.from({ length: lightCount }, (_, light) =>
      rgb(effect({ ...moment, position: light / lightCount })),
    ).flat();
  }

  receive(report: Uint8Array): boolean {
    const [, kind, left = 0, , right = 0] = report;
    if (this.model.build === 1) this.controller.vibrations.add({ left: report[4]!, right: report[5]! });
    else if (kind === VIBRATE_COMMAND) this.controller.vibrations.add({ left, right });
    return kind === UPDATE_COMMAND;
  }

  changeAsPlayer(name: string, offset: number, bytes: Uint8Array): void {
    this.records.get(name)!.set(bytes, offset);
    const [slot = ''] = name.split(' ');
    if (!slotNames.includes(slot) || slots[slot] === this.activeSlot) this.announceChange(name);
  }

  activateSlot(slot: string): void {
    if (!this.model.slotAt || !slotNames.includes(slot))
      throw new ControlError(400, `${this.controller.edition} has no slot "${slot}"`);
    this.activeSlot = slots[slot]!;
  }

  get activeSlot(): number {
    return this.controller.activeSlot;
  }

  set activeSlot(slot: number) {
    this.controller.activeSlot = slot;
    if (!this.model.slotAt) return;
    this.controller.input.write(this.model.slotAt, [slot - 1]);
    this.controller.link?.sendInput();
  }

  /** Reports that the player has changed a record of the active slot. */
  announceChange(name: string): void {
    const { controller, model } = this;
    this.#changeCounter = (this.#changeCounter + 1) & 255;
    if (model.changeCounterAt) {
      controller.input.write(model.changeCounterAt, [this.#changeCounter]);
      controller.link?.sendInput();
    }
    const [, bit = 0] = settingsBits.find(([kind]) => kind.test(name)) ?? [];
    if (model.build === 1) controller.link?.send([...SETTINGS_CHANGED, 1 << bit], SETTINGS_CHANGED_REPORT_ID);
    controller.followProfile();
  }

  followControls({ pressed }: Controls): void {
    if (!this.#recording) return;
    if (pressed.has(this.#recording.key)) this.recordMacro(undefined);
    else this.#recording.followKeys(pressed);
  }

  /** Starts to record the macro of the key with this code. Undefined ends the recording. */
  recordMacro(code: number | undefined): void {
    const endedRecording = this.#recording;
    const key = code === undefined ? undefined : keyOf(code);
    this.#recording = key ? new MacroRecording(key, codeOf) : undefined;
    if (this.model.build === 1) this.find('DPadParam')![RECORDED_KEY_IN_DPAD_PARAM] = key ? code! : 0;
    else this.controller.input.write(RECORDED_KEY_AT, [recordedKeyValues[key ?? ''] ?? 0]);
    if (endedRecording && !key) this.#storeMacro(endedRecording);
  }

  #kindOf(kind: string): RecordKind | undefined {
    return this.model.slotRecords?.[kind] ?? this.model.records[kind];
  }

  #storeMacro(recording: MacroRecording): void {
    const code = codeOf(recording.key)!;
    const macro = this.find('Macro', code, this.activeSlot);
    const steps = recording.finish();
    if (!macro || !steps.length) return;
    macro.fill(0);
    const begin = steps[0]!.pressedAt;
    const ticks = (time: number): number[] => {
      const count = Math.round((time - begin) / (this.model.macroUnit ?? 1));
      return [count >> 8, count & 255];
    };
    const storedSteps = steps.slice(0, macro.length / STEP_LENGTH);
    storedSteps.forEach(({ code: target, pressedAt, releasedAt = pressedAt }, index) => {
      const keyBytes = [code, index, 1, 0, 0, 0, CONTROLLER_KEY, 1, target, 0, 0, 0];
      macro.set([...keyBytes, ...ticks(pressedAt), ...ticks(releasedAt)], index * STEP_LENGTH);
    });
    this.find('KeyMappingHSV', code, this.activeSlot)!.fill(0, 11);
    this.announceChange('Macro');
  }

  /** The codes of the keys that a key acts as. Undefined if it isn't mapped. */
  #targetsOf(code: number): number[] | undefined {
    const advancedMapping = this.find('KeyAdvanceMapping', code, this.activeSlot);
    if (advancedMapping) {
      const count = Math.min(advancedMapping[1]!, MAX_TARGETS);
      const positions = Array.from({ length: count }, (_, index) => 2 + 2 * index);
      const targets = positions
        .filter((at) => advancedMapping[at] === CONTROLLER_KEY)
        .map((at) => advancedMapping[at + 1]!);
      return count ? targets : undefined;
    }
    const record = this.find('KeyMappingHSV', code, this.activeSlot);
    if (!record) return undefined;
    const [kind, count = 0, ...codes] = record.subarray(11);
    const targets = kind === CONTROLLER_KEY ? codes.slice(0, count) : [];
    const isOnlyItself = targets.length === 1 && targets[0] === code;
    return isOnlyItself ? undefined : targets;
  }

  #addRecords(prefix: string, kinds: Readonly<Record<string, RecordKind>>): void {
    for (const [kind, { size, items, initialBytes }] of Object.entries(kinds))
      for (const item of items) {
        const record = new Uint8Array(size);
        record.set(initialBytes(item));
        this.records.set(items.length > 1 ? `${prefix}${kind} ${item}` : `${prefix}${kind}`, record);
      }
  }
}
