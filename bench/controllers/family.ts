import type { InputLayout } from './input-report.ts';

/** What the lights are told to do. */
export interface LightShow {
  /** In milliseconds; the animation goes on with it. */
  time: number;
  /** The one key frame that is to be seen, counted from 1, or 0 while the animation plays. */
  heldFrame: number;
}

/** What a kind of controller has of its own. All else is common to them. */
export interface Family {
  input: InputLayout;
  /** What it holds when it comes from the factory; nothing when it can't be set up. */
  profileImage?(name: string): number[];
  lightImage?(): number[];
  /** What the input report tells of the lights. */
  lights(lightImage: Uint8Array, show: LightShow): number[];
}
