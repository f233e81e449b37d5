import type { Controller } from './controller.ts';
import type { InputLayout } from './input-report.ts';
import type { KeyLayout } from './keys.ts';
import type { NativeMemory } from './native/memory.ts';

export interface LightState {
  /** In ms. Decides which frame of an animation is shown. */
  time: number;
  /** The frame that is shown permanently, from 1. 0 while the animation plays. */
  heldFrame: number;
  /** The number of the open slot, from 1 to 5. */
  slot: number;
}

export interface HidInterface {
  usagePage: number;
  interface: number;
}

/** What differs between families. `Controller` has all that they share. */
export interface Family {
  inputLayout: InputLayout;
  /** Returns the image of a profile after a factory reset. Only for controllers that store images. */
  factoryProfileImage?(profileName: string): number[];
  /** Returns the image for the lights of all slots after a factory reset. */
  factoryLightImage?(): number[];
  keys?: KeyLayout;
  /** Creates the records for the native library, if it configures the controller. The controller isn't complete yet. */
  createNativeMemory?(controller: Controller): NativeMemory;
  /** The HID interface that the program opens. By default, `DEFAULT_INTERFACE`. */
  programInterface?: HidInterface;
  /** Returns the bytes with which the controller reports the current colours of its lights. */
  lights(lightImage: Uint8Array, state: LightState): number[];
}
