/** The position of a stick, from -1 to 1 on both axes. Negative values are left and up. */
export interface StickPosition {
  x: number;
  y: number;
}

/**
 * Which keys are pressed, and where the sticks and triggers are. Each key and direction has a member, such as `L1` or
 * `DPad_Up`, which is true while it's pressed.
 */
export interface GamepadState {
  ls: StickPosition;
  rs: StickPosition;
  /** How far a trigger is pulled, from 0 to 255. */
  LeftTrigger: number;
  RightTrigger: number;
  /** The direction of the D-pad, as the hexadecimal digit in the controller's report. */
  Directional?: string;
  [control: string]: boolean | number | string | StickPosition | undefined;
}

export interface DualGamepadState {
  /** The input as the games get it, after the player's key mappings. */
  Mapped: GamepadState;
  /** The input before the key mappings: the keys that are really pressed. */
  Original: GamepadState;
}

export type AnyGamepadState = GamepadState | DualGamepadState;

/** True if the controller reports its input twice: before and after the player's key mappings. */
export const isDualState = (state: AnyGamepadState): state is DualGamepadState => 'Mapped' in state;

/**
 * How the input of a controller has changed. Both states have the changed keys, and always the sticks and triggers. The
 * first change after the page has become visible has all keys.
 */
export interface GamepadStateChange {
  path: string;
  oldState: AnyGamepadState;
  newState: AnyGamepadState;
  /** When the main side sent this change to the page, in ms. Only comparable with the times of other changes. */
  time: number;
}
