import { ControlError } from '../../control/route.ts';
import { slots } from '../controller.ts';
import type { Controls } from '../controls.ts';
import type { Body, NativeCall, NativeSide } from '../family.ts';
import { Log } from '../logs.ts';
import { MacroRecording } from '../macro-recording.ts';
import { effects, rgb, type Effect } from '../shared/light-effects.ts';
import { codeOf, keyOf, mapped } from './keys.ts';
import type { RecordKind } from './records.ts';

export interface NativeModel {
  build: 1 | 2;
  records: Readonly<Record<string, RecordKind>>;
  /** Those that each slot has of its own. */
  slotRecords?: Readonly<Record<string, RecordKind>>;
  /** The two bytes of a firmware version. */
  version(text: string): number[];
  /** Through a dongle, its information is that of the dongle. */
  tellsDongle?: boolean;
  /** Tells how full the battery is while it charges, too. */
  hasRichCharging?: boolean;
  /** How many milliseconds of a macro are counted as one. */
  macroUnit?: number;
  /** How many lights are reported. */
  zones?: number;
  /** The kinds of records that a plain one takes, but doesn't give. */
  untold?: readonly string[];
  /** Where the input report tells that the player changed something, and which slot is active. */
  checksumAt?: number;
  slotAt?: number;
}

/** What the input reports show. */
const OFF = 0;
const MAPPED = 2;

const PANEL = 4;
/** What the lights of the panel can do, in the order of the modes. */
const modes: readonly Effect[] = ['off', 'still', 'breathing', 'colourful', 'rainbow', 'radar'];
const HUES = 30;
const MACRO_SWITCH_AT = 5;
const VIBRATE = 4;
const TAKE_FIRMWARE = 242;
const JOYSTICK = 1;
const MOST_TARGETS = 3;

const RECORDING_AT = 19;
/** What the input report says for the key that records a macro. */
const recordingMarks: Readonly<Record<string, number>> = { FL1: 23, FR1: 24 };
const STEP = 16;

/** The oldest controllers say which part of their settings their player changed. */
const CHANGED = [5, 10, 13];
const CHANGED_ID = 6;
const changeBits: [kind: RegExp, bit: number][] = [
  [/^(Key|Macro)/, 4],
  [/^Stick/, 1],
  [/^Trigger/, 2],
  [/^Vibrate/, 5],
  [/^(Light|DPad)/, 6],
];

const slotNames = Object.keys(slots).filter((name) => name !== 'Light');

/** All that a controller remembers for the native library. */
export class NativeMemory implements NativeSide {
  readonly records = new Map<string, Uint8Array>();
  /** What the library was asked for. */
  readonly calls = new Log<NativeCall>();
  /** The slot that is read and written. Another one can be active. */
  accessSlot = 1;
  reported = OFF;
  #checksum = 0;
  #recording: MacroRecording | undefined;

  constructor(
    private readonly controller: Body,
    readonly model: NativeModel,
  ) {
    this.#fill('', model.records);
    for (const slot of slotNames) this.#fill(`${slot} `, model.slotRecords ?? {});
  }

  get isSilent(): boolean {
    return this.reported === OFF;
  }

  get recorded(): number | undefined {
    return this.#recording && codeOf(this.#recording.key);
  }

  /** Undefined for a record that the controller doesn't have. It can be changed in place. */
  find(kind: string, item = 0, slot = this.accessSlot): Uint8Array | undefined {
    const isOfSlot = this.model.slotRecords && kind in this.model.slotRecords;
    const place = isOfSlot ? `${slotNames[slot - 1]} ` : '';
    return this.records.get(`${place}${kind}`) ?? this.records.get(`${place}${kind} ${item}`);
  }

  /** The same for one that is asked for it. */
  tell(kind: string, item?: number, slot?: number): Uint8Array | undefined {
    return this.isPlain && this.model.untold?.includes(kind) ? undefined : this.find(kind, item, slot);
  }

  get isPlain(): boolean {
    return this.controller.isPlain;
  }

  /** Where records of this kind tell which one they are. */
  placeOf(kind: string): number {
    return this.#kindOf(kind)?.at ?? 0;
  }

  reset(kind: string, item: number): void {
    this.find(kind, item)?.fill(0).set(this.#kindOf(kind)!.fresh(item));
  }

  show(controls: Controls): readonly [Controls, Controls] {
    const seen = mapped(controls, (code) => this.#targetsOf(code));
    return this.model.build === 1 && this.reported === MAPPED ? [seen, seen] : [controls, seen];
  }

  lights(): number[] {
    const { zones = 0 } = this.model;
    const [, low = 0, high = 0, s = 0] = this.find('LightColorHSV', PANEL) ?? [];
    const [brightness = 0, speed = 0, mode = 0] = this.find('LightParam') ?? [];
    const settings = Uint8Array.of(...Array(5).fill(brightness), ...Array(4).fill(speed), HUES);
    const moment = { time: performance.now(), colour: { h: high * 256 + low, s, v: 100 }, settings };
    const effect = effects[modes[mode] ?? 'off'];
    return Array.from({ length: zones }, (_, zone) => rgb(effect({ ...moment, place: zone / zones }))).flat();
  }

  receive(report: Uint8Array): boolean {
    const [, kind, left = 0, , right = 0] = report;
    if (this.model.build === 1) this.controller.vibrations.add({ left: report[4]!, right: report[5]! });
    else if (kind === VIBRATE) this.controller.vibrations.add({ left, right });
    return kind === TAKE_FIRMWARE;
  }

  change(name: string, offset: number, bytes: Uint8Array): void {
    this.records.get(name)!.set(bytes, offset);
    const [slot = ''] = name.split(' ');
    if (!slotNames.includes(slot) || slots[slot] === this.activeSlot) this.announceChange(name);
  }

  switchTo(slot: string): void {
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
    this.controller.input.put(this.model.slotAt, [slot - 1]);
    this.controller.link?.reportInput();
  }

  /** Its player changed something in the active slot. */
  announceChange(name: string): void {
    const { controller, model } = this;
    this.#checksum = (this.#checksum + 1) & 255;
    if (model.checksumAt) {
      controller.input.put(model.checksumAt, [this.#checksum]);
      controller.link?.reportInput();
    }
    const [, bit = 0] = changeBits.find(([kind]) => kind.test(name)) ?? [];
    if (model.build === 1) controller.link?.send([...CHANGED, 1 << bit], CHANGED_ID);
    controller.followProfile();
  }

  watch({ pressed }: Controls): void {
    if (!this.#recording) return;
    if (pressed.has(this.#recording.key)) this.recordMacro(undefined);
    else this.#recording.listen(pressed);
  }

  /** Without a key, the recording ends. */
  recordMacro(code: number | undefined): void {
    const ended = this.#recording;
    const key = code === undefined ? undefined : keyOf(code);
    this.#recording = key ? new MacroRecording(key, codeOf) : undefined;
    if (this.model.build === 1) this.find('DPadParam')![MACRO_SWITCH_AT] = key ? code! : 0;
    else this.controller.input.put(RECORDING_AT, [recordingMarks[key ?? ''] ?? 0]);
    if (ended && !key) this.#store(ended);
  }

  #kindOf(kind: string): RecordKind | undefined {
    return this.model.slotRecords?.[kind] ?? this.model.records[kind];
  }

  #store(recording: MacroRecording): void {
    const code = codeOf(recording.key)!;
    const macro = this.find('Macro', code, this.activeSlot);
    const steps = recording.steps();
    if (!macro || !steps.length) return;
    macro.fill(0);
    const begin = steps[0]!.from;
    const ticks = (time: number): number[] => {
      const count = Math.round((time - begin) / (this.model.macroUnit ?? 1));
      return [count >> 8, count & 255];
    };
    steps.slice(0, macro.length / STEP).forEach(({ code: target, from, until = from }, index) => {
      const step = [code, index, 1, 0, 0, 0, JOYSTICK, 1, target, 0, 0, 0, ...ticks(from), ...ticks(until)];
      macro.set(step, index * STEP);
    });
    this.find('KeyMappingHSV', code, this.activeSlot)!.fill(0, 11);
    this.announceChange('Macro');
  }

  /** Undefined for a key that is not mapped. */
  #targetsOf(code: number): number[] | undefined {
    const outputs = this.find('KeyAdvanceMapping', code, this.activeSlot);
    if (outputs) {
      const pairs = Array.from({ length: Math.min(outputs[1]!, MOST_TARGETS) }, (_, index) => 2 + 2 * index);
      return outputs[1]
        ? pairs.filter((at) => outputs[at] === JOYSTICK).map((at) => outputs[at + 1]!)
        : undefined;
    }
    const record = this.find('KeyMappingHSV', code, this.activeSlot);
    if (!record) return undefined;
    const [kind, count = 0, ...codes] = record.subarray(11);
    const targets = kind === JOYSTICK ? codes.slice(0, count) : [];
    return targets.length === 1 && targets[0] === code ? undefined : targets;
  }

  #fill(place: string, kinds: Readonly<Record<string, RecordKind>>): void {
    for (const [kind, { size, items, fresh }] of Object.entries(kinds))
      for (const item of items) {
        const record = new Uint8Array(size);
        record.set(fresh(item));
        this.records.set(items.length > 1 ? `${place}${kind} ${item}` : `${place}${kind}`, record);
      }
  }
}
