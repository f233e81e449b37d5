/** A stick's position; up and left are negative, the rim is 1. */
export interface StickPosition {
  x: number;
  y: number;
}

/** One controller's live input. Buttons and directions are flags under the names of the controller's driver. */
export interface GamepadState {
  ls: StickPosition;
  rs: StickPosition;
  /** 0 to 255 */
  LeftTrigger: number;
  RightTrigger: number;
  /** The D-pad's hat value as one hexadecimal digit. */
  Directional?: string;
  [control: string]: boolean | number | string | StickPosition | undefined;
}

/** Input after and before the controller's own remapping. */
export interface DualGamepadState {
  Mapped: GamepadState;
  Original: GamepadState;
}

export type AnyGamepadState = GamepadState | DualGamepadState;

export const isDual = (state: AnyGamepadState): state is DualGamepadState => 'Mapped' in state;

/** At first with all keys, and then without those that did not change. */
export interface GamepadStateChange {
  path: string;
  oldState: AnyGamepadState;
  newState: AnyGamepadState;
}
