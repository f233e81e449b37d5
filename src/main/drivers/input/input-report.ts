import type { AnyGamepadState, GamepadState, StickPosition } from '#common/records/gamepad.ts';

/** Its high byte, and the low one when there is one. */
type Axis = readonly [high: number, low?: number];

/** Where a controller's input report holds its controls. Places count from the report's first byte. */
export interface InputLayout {
  /** Bytes of the shortest whole report. */
  length: number;
  axes: readonly [leftX: Axis, leftY: Axis, rightX: Axis, rightY: Axis];
  /** The values have a sign, and up is positive; else they count from 0 at the upper left. */
  signedAxes?: boolean;
  /** In four bits, from the lowest on or so much higher; the digits of its values clockwise, from up on. */
  hat: { at: number; shift?: 4; clockwise: string };
  triggers: readonly [left: number, right: number];
  /** Pressed when the mask's bits give at least this much, which is all of them unless it is said. */
  buttons: Readonly<Record<string, readonly [at: number, mask: number, least?: number]>>;
}

export interface InputParser<State extends AnyGamepadState = AnyGamepadState> {
  readonly length: number;
  /** The bytes that a state is made from. */
  readonly places: readonly number[];
  /** Whether a key went down or up between two reports. */
  isKeyChanged(before: Uint8Array, report: Uint8Array): boolean;
  parse(report: Uint8Array): State;
}

/** The D-pad and the buttons as most controllers report them, in three bytes. */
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

/** These come as they are pressed, whatever the controller maps them to. */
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

/** What each of the hat's sixteen values means. A diagonal also sets its two neighbours. */
const hatStates = (clockwise: string): Record<string, boolean | string>[] =>
  Array.from('0123456789abcdef', (digit) => {
    const pressed = clockwise.indexOf(digit);
    const around = pressed % 2 === 1 ? [pressed - 1, pressed, (pressed + 1) % 8] : [pressed];
    const flags = DIRECTIONS.map((name, direction) => [name, around.includes(direction)]);
    return { Directional: digit, ...Object.fromEntries(flags) };
  });

/** -1 to 1 in four decimals. There is one step less on the positive side. */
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
  const { length, signedAxes, hat, triggers } = layout;
  const [leftX, leftY, rightX, rightY] = layout.axes;
  const buttons = Object.entries(layout.buttons).map(([name, [at, mask, least = mask]]): Button => ({
    name,
    at,
    mask,
    least,
  }));
  const hatIn = (report: Uint8Array): number => (report[hat.at]! >> (hat.shift ?? 0)) & 15;
  const places = [...layout.axes.flat(), hat.at, ...triggers, ...buttons.map(({ at }) => at)] as number[];

  const stickAt = (report: Uint8Array, x: Axis, y: Axis): StickPosition => {
    const height = readAxis(report, y, signedAxes);
    return { x: readAxis(report, x, signedAxes), y: signedAxes ? 0 - height : height };
  };

  /** Sets everything but the hat. */
  const fill = (state: GamepadState, report: Uint8Array): GamepadState => {
    const ls = stickAt(report, leftX, leftY);
    const rs = stickAt(report, rightX, rightY);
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

  /** By the hat's values. Made with the first report: the program's start need not wait for those of all models. */
  let states: GamepadState[] | undefined;
  const makeStates = (): GamepadState[] => {
    const released = Object.fromEntries(buttons.map(({ name }) => [name, false]));
    return hatStates(hat.clockwise).map((directions) =>
      fill({ ...released, ...directions } as unknown as GamepadState, new Uint8Array(length)),
    );
  };

  return {
    length,
    places: [...new Set(places)],
    isKeyChanged(before, report) {
      if (hatIn(before) !== hatIn(report)) return true;
      return buttons.some((button) => isPressed(before, button) !== isPressed(report, button));
    },
    // Copying a state that has all its members takes a fraction of the time of building one.
    parse: (report) => fill({ ...(states ??= makeStates())[hatIn(report)]! }, report),
  };
}
