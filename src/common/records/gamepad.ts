/** A stick's position. 0 is the centre, 1 the rim. Up and left are negative. */
export interface StickPosition {
  x: number;
  y: number;
}

/**
 * What is pressed and moved on a controller at one moment. Buttons and directions are members, too, with the names that
 * the driver gives them: true while they are pressed.
 */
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

/** The input of a controller that reports it twice. */
export interface DualGamepadState {
  /** As the controller has remapped it. */
  Mapped: GamepadState;
  /** As it was pressed. */
  Original: GamepadState;
}

export type AnyGamepadState = GamepadState | DualGamepadState;

export const isDual = (state: AnyGamepadState): state is DualGamepadState => 'Mapped' in state;

/** A change of a controller's input. The first one has all keys, later ones only those that have changed. */
export interface GamepadStateChange {
  path: string;
  oldState: AnyGamepadState;
  newState: AnyGamepadState;
}
