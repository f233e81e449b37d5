import type { Controls } from './controls.ts';
import type { InputLayout, InputReport } from './input-report.ts';
import type { Log } from './logs.ts';
import type { KeyLayout } from './keys.ts';

/** What the lights are told to do. */
export interface LightShow {
  /** In milliseconds; the animation goes on with it. */
  time: number;
  /** The one key frame that is to be seen, counted from 1, or 0 while the animation plays. */
  heldFrame: number;
  /** The active one, from 1 to 5. */
  slot: number;
}

export interface NativeCall {
  name: string;
  values: readonly unknown[];
}

/** What the native side needs of the controller that it is in. */
export interface Body {
  readonly edition: string;
  /** Answers and tells no more than it must. */
  readonly isPlain: boolean;
  activeSlot: number;
  readonly input: InputReport;
  readonly link: { send(report: readonly number[], id?: number): void; reportInput(): void } | undefined;
  readonly vibrations: Log<{ left: number; right: number }>;
  followProfile(): void;
}

/** What a controller keeps that only the native library reaches. */
export interface NativeSide {
  /** By their names. */
  readonly records: ReadonlyMap<string, Uint8Array>;
  /** What the library was asked for. */
  readonly calls: Log<NativeCall>;
  /** Sends no input before the program asks for it. */
  readonly isSilent: boolean;
  /** The code of the key whose macro it records. */
  readonly recorded: number | undefined;
  recordMacro(code: number): void;
  activeSlot: number;
  /** The controls as the input reports show them, as they are and as games see them. */
  show(controls: Controls): readonly [Controls, Controls];
  lights(): number[];
  /** Hears of every movement. */
  watch(controls: Controls): void;
  /** Does what a report says. True when that makes it leave, to take firmware. */
  receive(report: Uint8Array): boolean;
  /** What its player changes on the controller. */
  change(name: string, offset: number, bytes: Uint8Array): void;
  switchTo(slot: string): void;
}

/** What a kind of controller has of its own. All else is common to them. */
export interface Family {
  input: InputLayout;
  /** What it holds when it comes from the factory; nothing when it can't be set up. */
  profileImage?(name: string): number[];
  lightImage?(): number[];
  /** Where a profile has its keys. */
  keys?: KeyLayout;
  /** Also where its HID interface is, which has little more than the input then. */
  native?: { usagePage: number; interface: number; create(controller: Body): NativeSide };
  /** What it tells of the lights. */
  lights(lightImage: Uint8Array, show: LightShow): number[];
}
