import type { InputLayout } from './input-report.ts';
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

/** What a kind of controller has of its own. All else is common to them. */
export interface Family {
  input: InputLayout;
  /** What it holds when it comes from the factory; nothing when it can't be set up. */
  profileImage?(name: string): number[];
  lightImage?(): number[];
  /** Where a profile has its keys. */
  keys?: KeyLayout;
  /** What it tells of the lights. */
  lights(lightImage: Uint8Array, show: LightShow): number[];
}
