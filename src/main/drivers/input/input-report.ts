import type { AnyGamepadState, GamepadState, StickPosition } from '#common/records/gamepad.ts';

/** The offsets of the one or two bytes that hold the position on an axis of a stick. */
type Axis = readonly [highAt: number, lowAt?: number];

/** Where a model's input reports hold the keys, sticks and triggers. All positions count from the report's start. */
export interface InputLayout {
  /** The length of the shortest report that holds all controls, in bytes. */
  length: number;
  axes: readonly [leftX: Axis, leftY: Axis, rightX: Axis, rightY: Axis];
  /** True if the axes' values have a sign, and up is positive. Otherwise, they count from 0 at the upper left. */
  signedAxes?: boolean;
  /**
   * The direction of the D-pad, which is in the lower four bits of a byte, or with `shift` in the upper four.
   * `clockwise` lists the values of the eight directions as hexadecimal digits, beginning with up.
   */
  hat: { at: number; shift?: 4; clockwise: string };
  triggers: readonly [left: number, right: number];
  /**
   * The buttons. Usually, a button has one bit, which is set while it's pressed. If it has several, as for the travel
   * of a trigger, it counts as pressed from the value `pressedFrom` on.
   */
  buttons: Readonly<Record<string, readonly [at: number, mask: number, pressedFrom?: number]>>;
}

export interface InputParser<State extends AnyGamepadState = AnyGamepadState> {
  /** The length of the shortest report that can be parsed, in bytes. */
  readonly length: number;
  /** The offsets of all bytes that the parsed state depends on. */
  readonly offsets: readonly number[];
  /** True if a button or the D-pad was pressed or released between the two reports. */
  isKeyChanged(reportBefore: Uint8Array, report: Uint8Array): boolean;
  parse(report: Uint8Array): State;
}

/** How most controllers report the D-pad and the buttons: in the three bytes from offset `at` on. */
export const usualKeys = (at: number): Pick<InputLayout, 'hat' | 'buttons'> => ({
  // The directions are numbered clockwise: 0 is up, and 7 is up and left.
  hat: { at, clockwise: '01234567' },
  // Each button has a byte, and the bit in it that is set while the button is pressed.
  buttons: {
    SQU: [at, 0x10],
    CRO: [at, 0x20],
    CIR: [at, 0x40],
    TRI: [at, 0x80],
    L1: [at + 1, 0x01],
    R1: [at + 1, 0x02],
    L2: [at + 1, 0x04],
    R2: [at + 1, 0x08],
    Share: [at + 1, 0x10],
    Options: [at + 1, 0x20],
    L3: [at + 1, 0x40],
    R3: [at + 1, 0x80],
    Home: [at + 2, 0x01],
    Camera: [at + 2, 0x02],
  },
});

/** The first keys on the back. Controllers report them as pressed, whatever the player has mapped them to. */
export const backKeys: InputLayout['buttons'] = { FL1: [60, 8], FR1: [60, 16], M: [60, 32] };

/** The directions of the D-pad by their names in the state, clockwise. */
const DIRECTIONS = [
  'DPad_Up',
  'DPad_Up_Right',
  'DPad_Right',
  'DPad_Right_Down',
  'DPad_Down',
  'DPad_Down_Left',
  'DPad_Left',
  'DPad_Left_Up',
];

/** Returns the indexes of all directions that count as pressed. A diagonal one also presses both beside it. */
function directionsPressedWith(direction: number): number[] {
  const isDiagonal = direction % 2 === 1;
  return isDiagonal ? [direction - 1, direction, (direction + 1) % DIRECTIONS.length] : [direction];
}

/**
 * Returns the state of the D-pad for each value that it can have in a report, 0 to 15. `clockwise` has the values of
 * the eight directions as hexadecimal digits: '01234567' if up is 0, up with right is 1, and so on. All other values
 * mean that the D-pad is released.
 */
const hatStates = (clockwise: string): Record<string, boolean | string>[] =>
  Array.from('0123456789abcdef', (value) => {
    const direction = clockwise.indexOf(value);
    const isReleased = direction === -1;
    const pressedDirections = isReleased ? [] : directionsPressedWith(direction);
    const directionStates = DIRECTIONS.map((name, index) => [name, pressedDirections.includes(index)]);
    return { Directional: value, ...Object.fromEntries(directionStates) };
  });

/**
 * Converts steps from the centre of an axis to a position from -1 to 1, with four decimals. An axis has `negativeSteps`
 * to its negative end, and one step less to its positive end.
 */
function axisValue(steps: number, negativeSteps: number): number {
  const stepsToEnd = steps > 0 ? negativeSteps - 1 : negativeSteps;
  return Math.round((steps * 10_000) / stepsToEnd) / 10_000;
}

interface Button {
  name: string;
  at: number;
  mask: number;
  pressedFrom: number;
}

const isPressed = (report: Uint8Array, { at, mask, pressedFrom }: Button): boolean =>
  (report[at]! & mask) >= pressedFrom;

/** How far a stick must be from the centre to count as pressed in that direction, too. The rim is at 1. */
const STICK_PRESS_DISTANCE = 0.5;

/** Returns the position on an axis of a stick, from -1 to 1. */
function readAxis(report: Uint8Array, [highAt, lowAt]: Axis, isSigned = false): number {
  // An axis with a single byte has no sign in any model.
  if (lowAt === undefined) return axisValue(report[highAt]! - 128, 128);
  const value = report[highAt]! * 256 + report[lowAt]!;
  // The shifts make the highest of the 16 bits the sign.
  const steps = isSigned ? (value << 16) >> 16 : value - 32_768;
  return axisValue(steps, 32_768);
}

export function inputParser(layout: InputLayout): InputParser<GamepadState> {
  const { length, axes, signedAxes, hat, triggers } = layout;
  const [leftX, leftY, rightX, rightY] = axes;
  const buttons = Object.entries(layout.buttons).map(([name, [at, mask, pressedFrom = mask]]): Button => ({
    name,
    at,
    mask,
    pressedFrom,
  }));
  /** Returns the four bits with the direction of the D-pad. */
  const readHat = (report: Uint8Array): number => (report[hat.at]! >> (hat.shift ?? 0)) & 0b1111;
  // Axes with a single byte have no second offset.
  const axisOffsets = axes.flat().filter((at) => at !== undefined);
  const controlOffsets = [...axisOffsets, hat.at, ...triggers, ...buttons.map(({ at }) => at)];

  /** Returns the position of a stick. Down is always positive in the result, but negative on signed axes. */
  const readStick = (report: Uint8Array, xAxis: Axis, yAxis: Axis): StickPosition => {
    const x = readAxis(report, xAxis, signedAxes);
    const y = readAxis(report, yAxis, signedAxes);
    // Unlike -y, 0 - y is never -0.
    return { x, y: signedAxes ? 0 - y : y };
  };

  /** Sets everything in `state` except the D-pad. */
  const fillState = (state: GamepadState, report: Uint8Array): void => {
    const ls = readStick(report, leftX, leftY);
    const rs = readStick(report, rightX, rightY);
    state.ls = ls;
    state.rs = rs;
    state.LeftTrigger = report[triggers[0]]!;
    state.RightTrigger = report[triggers[1]]!;
    state.LS_Up = ls.y < -STICK_PRESS_DISTANCE;
    state.LS_Down = ls.y > STICK_PRESS_DISTANCE;
    state.LS_Left = ls.x < -STICK_PRESS_DISTANCE;
    state.LS_Right = ls.x > STICK_PRESS_DISTANCE;
    state.RS_Up = rs.y < -STICK_PRESS_DISTANCE;
    state.RS_Down = rs.y > STICK_PRESS_DISTANCE;
    state.RS_Left = rs.x < -STICK_PRESS_DISTANCE;
    state.RS_Right = rs.x > STICK_PRESS_DISTANCE;
    for (const button of buttons) state[button.name] = isPressed(report, button);
  };

  /**
   * Returns a state for each value of the D-pad, to be copied by `parse`. That is many times faster than building each
   * state anew, member by member.
   */
  const createTemplates = (): GamepadState[] => {
    const emptyReport = new Uint8Array(length);
    const releasedButtons = Object.fromEntries(buttons.map(({ name }) => [name, false]));
    return hatStates(hat.clockwise).map((hatState) => {
      const template = { ...releasedButtons, ...hatState } as unknown as GamepadState;
      // This adds the sticks and triggers. `parse` replaces their values in each copy.
      fillState(template, emptyReport);
      return template;
    });
  };
  /** Created with the first report, as the templates of all models would slow down the program's start. */
  let templates: GamepadState[] | undefined;

  return {
    length,
    offsets: [...new Set(controlOffsets)],
    isKeyChanged(reportBefore, report) {
      if (readHat(reportBefore) !== readHat(report)) return true;
      return buttons.some((button) => isPressed(reportBefore, button) !== isPressed(report, button));
    },
    parse(report) {
      templates ??= createTemplates();
      const state = { ...templates[readHat(report)]! };
      fillState(state, report);
      return state;
    },
  };
}
