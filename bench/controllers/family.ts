import type { Controls } from './controls.ts';
import type { InputLayout, InputReport } from './input-report.ts';
import type { Log } from './logs.ts';
import type { KeyLayout } from './keys.ts';

/** The state that decides which colours the lights show. */
export interface LightState {
  /** The time in the animation, in ms. */
  time: number;
  /** The key frame that is shown permanently, counted from 1. 0 while the animation plays. */
  heldFrame: number;
  /** The number of the active slot, from 1 to 5. */
  slot: number;
}

export interface NativeCall {
  name: string;
  values: readonly unknown[];
}

/** The members of a controller that its native part uses. */
export interface NativeHost {
  readonly edition: string;
  /** A plain controller only sends the replies and reports that the program may rely on. */
  readonly isPlain: boolean;
  activeSlot: number;
  readonly input: InputReport;
  readonly link: { send(report: readonly number[], id?: number): void; sendInput(): void } | undefined;
  readonly vibrations: Log<{ left: number; right: number }>;
  followProfile(): void;
}

/** The part of a controller that only the native library can reach. */
export interface NativePart {
  /** All records, by their names. */
  readonly records: ReadonlyMap<string, Uint8Array>;
  /** The native functions that were called for this controller. */
  readonly calls: Log<NativeCall>;
  /** The controller sends no input until the program turns it on. */
  readonly isSilent: boolean;
  /** The code of the key whose macro is being recorded. Undefined if there is none. */
  readonly recordedKey: number | undefined;
  recordMacro(code: number): void;
  activeSlot: number;
  /** Returns the controls for the two parts of an input report: as they are held, and as games see them. */
  reportedControls(controls: Controls): readonly [Controls, Controls];
  lights(): number[];
  /** Call whenever the controls have changed. */
  followControls(controls: Controls): void;
  /** Handles an output report. Returns true if the controller must now disconnect to take firmware. */
  receive(report: Uint8Array): boolean;
  /** Changes a record as the player would on the controller. */
  changeAsPlayer(name: string, offset: number, bytes: Uint8Array): void;
  activateSlot(slot: string): void;
}

/** What differs between the families of controllers. `Controller` has all that they share. */
export interface Family {
  input: InputLayout;
  /** The image of a profile after a factory reset. Undefined if the controller has no profiles. */
  profileImage?(name: string): number[];
  lightImage?(): number[];
  /** Where the image of a profile stores its keys. */
  keys?: KeyLayout;
  /**
   * For controllers that are configured through the native library: their HID interface, which has little more than the
   * input, and their native part.
   */
  native?: { usagePage: number; interface: number; create(controller: NativeHost): NativePart };
  /** The colours of all lights, as the controller reports them. */
  lights(lightImage: Uint8Array, state: LightState): number[];
}
