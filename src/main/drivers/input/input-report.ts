import type { AnyGamepadState, GamepadState, StickPosition } from '#common/records/gamepad.ts';

/** The byte offsets of an axis. Without `low`, the axis has a single byte. */
type Axis = readonly [high: number, low?: number];

/** Where a controller's input reports hold its controls. All positions are offsets of bytes from the report's start. */
export interface InputLayout {
  /** The bytes that a report has at least. */
  length: number;
  axes: readonly [leftX: Axis, leftY: Axis, rightX: Axis, rightY: Axis];
  /** True if the values have a sign, and up is positive. Otherwise they count from 0 at the upper left. */
  signedAxes?: boolean;
  /**
   * The D-pad, which has four bits of a byte: the lower ones, or with `shift` the upper ones. `clockwise` has the
   * hexadecimal digit of each direction's value, beginning with up.
   */
  hat: { at: number; shift?: 4; clockwise: string };
  triggers: readonly [left: number, right: number];
  /** A button is pressed if the masked byte is at least `least`. By default, all bits of the mask have to be set. */
  buttons: Readonly<Record<string, readonly [at: number, mask: number, least?: number]>>;
}

/** Reads the state of the controls from a model's input reports. */
export interface InputParser<State extends AnyGamepadState = AnyGamepadState> {
  /** The bytes that a report has at least. */
  readonly length: number;
  /** The offsets of all bytes that the parsed state depends on. */
  readonly offsets: readonly number[];
  /** Whether a key was pressed or released between two reports. */
  isKeyChanged(reportBefore: Uint8Array, report: Uint8Array): boolean;
  parse(report: Uint8Array): State;
}

/** The layout of the D-pad and the buttons that most controllers use. It has three bytes, from offset `at` on. */
export const usualKeys = (at: number): Pick<InputLayout, 'hat' | 'buttons'> => ({
  hat: { at, clockwise: '01234567' },
  buttons: {
    SQU: [at, 16],
    CRO: [at, 32],
    CIR: [at, 64],
    TRI: [at, 128],
    L1: [at + 1, 1],
    R1: [at + 1, 2],
    L2: [at + 1, 4],
    R2: [at + 1, 8],
    Share: [at + 1, 16],
    Options: [at + 1, 32],
    L3: [at + 1, 64],
    R3: [at + 1, 128],
    Home: [at + 2, 1],
    Camera: [at + 2, 2],
  },
});

/** The first keys on the back. They are reported as pressed, whatever the player has mapped them to. */
export const backKeys: InputLayout['buttons'] = { FL1: [60, 8], FR1: [60, 16], M: [60, 32] };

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

/**
 * The part of the state that each of the hat's sixteen values stands for. In a diagonal direction, the two directions
 * beside it count as pressed, too.
 */
const hatStates = (clockwise: string): Record<string, boolean | string>[] =>
  Array.from('0123456789abcdef', (digit) => {
    const direction = clockwise.indexOf(digit);
    const isDiagonal = direction % 2 === 1;
    const pressed = isDiagonal ? [direction - 1, direction, (direction + 1) % 8] : [direction];
    const flags = DIRECTIONS.map((name, index) => [name, pressed.includes(index)]);
    return { Directional: digit, ...Object.fromEntries(flags) };
  });

/**
 * The position of an axis from -1 to 1, in four decimals. `distance` is its distance from the centre in steps. In
 * positive direction, the axis has one step less.
 */
const axisValue = (distance: number, steps: number): number =>
  Math.round((distance * 10_000) / (distance > 0 ? steps - 1 : steps)) / 10_000;

interface Button {
  name: string;
  at: number;
  mask: number;
  least: number;
}

const isPressed = (report: Uint8Array, { at, mask, least }: Button): boolean => (report[at]! & mask) >= least;

function readAxis(report: Uint8Array, [high, low]: Axis, signed = false): number {
  if (low === undefined) return axisValue(report[high]! - 128, 128);
  const value = report[high]! * 256 + report[low]!;
  return axisValue(signed ? (value << 16) >> 16 : value - 32_768, 32_768);
}

export function inputParser(layout: InputLayout): InputParser<GamepadState> {
  const { length, axes, signedAxes, hat, triggers } = layout;
  const [leftX, leftY, rightX, rightY] = axes;
  const buttons = Object.entries(layout.buttons).map(([name, [at, mask, least = mask]]): Button => ({
    name,
    at,
    mask,
    least,
  }));
  const readHat = (report: Uint8Array): number => (report[hat.at]! >> (hat.shift ?? 0)) & 15;
  const offsets = [...axes.flat(), hat.at, ...triggers, ...buttons.map(({ at }) => at)] as number[];

  /** In the parsed state, down is positive on all models. */
  const readStick = (report: Uint8Array, xAxis: Axis, yAxis: Axis): StickPosition => {
    const y = readAxis(report, yAxis, signedAxes);
    return { x: readAxis(report, xAxis, signedAxes), y: signedAxes ? 0 - y : y };
  };

  /** Sets everything in a state but the D-pad. */
  const fillState = (state: GamepadState, report: Uint8Array): GamepadState => {
    const ls = readStick(report, leftX, leftY);
    const rs = readStick(report, rightX, rightY);
    state.ls = ls;
    state.rs = rs;
    state.LeftTrigger = report[triggers[0]]!;
    state.RightTrigger = report[triggers[1]]!;
    state.LS_Up = ls.y < -0.5;
    state.LS_Down = ls.y > 0.5;
    state.LS_Left = ls.x < -0.5;
    state.LS_Right = ls.x > 0.5;
    state.RS_Up = rs.y < -0.5;
    state.RS_Down = rs.y > 0.5;
    state.RS_Left = rs.x < -0.5;
    state.RS_Right = rs.x > 0.5;
    for (const button of buttons) state[button.name] = isPressed(report, button);
    return state;
  };

  /**
   * For each value of the hat, a state to copy. They are created with the first report, as creating them for all models
   * would slow down the start of the program.
   */
  let templates: GamepadState[] | undefined;
  const createTemplates = (): GamepadState[] => {
    const releasedButtons = Object.fromEntries(buttons.map(({ name }) => [name, false]));
    return hatStates(hat.clockwise).map((hatState) =>
      fillState({ ...releasedButtons, ...hatState } as unknown as GamepadState, new Uint8Array(length)),
    );
  };

  return {
    length,
    offsets: [...new Set(offsets)],
    isKeyChanged(reportBefore, report) {
      if (readHat(reportBefore) !== readHat(report)) return true;
      return buttons.some((button) => isPressed(reportBefore, button) !== isPressed(report, button));
    },
    parse(report) {
      templates ??= createTemplates();
      // Copying a complete state is many times faster than adding one member after the other.
      return fillState({ ...templates[readHat(report)]! }, report);
    },
  };
}
