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
  /** In the low four bits; the digits of its values clockwise, from up on. */
  hat: { at: number; clockwise: string };
  triggers: readonly [left: number, right: number];
  /** Pressed when all bits of the mask are set. */
  buttons: Readonly<Record<string, readonly [at: number, mask: number]>>;
}

export interface InputParser {
  readonly length: number;
  /** The bytes that a state is made from. */
  readonly places: readonly number[];
  parse(report: Uint8Array): AnyGamepadState;
}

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

function readAxis(report: Uint8Array, [high, low]: Axis, signed = false): number {
  if (low === undefined) return axisValue(report[high]! - 128, 128);
  const value = report[high]! * 256 + report[low]!;
  return axisValue(signed ? (value << 16) >> 16 : value - 32_768, 32_768);
}

export function inputParser(layout: InputLayout): InputParser {
  const { length, signedAxes, hat, triggers } = layout;
  const [leftX, leftY, rightX, rightY] = layout.axes;
  const buttons = Object.entries(layout.buttons).map(([name, [at, mask]]) => ({ name, at, mask }));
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
    for (const { name, at, mask } of buttons) state[name] = (report[at]! & mask) === mask;
    return state;
  };

  // Copying a state that has all its members takes a fraction of the time of building one.
  const released = Object.fromEntries(buttons.map(({ name }) => [name, false]));
  const states = hatStates(hat.clockwise).map((directions) =>
    fill({ ...released, ...directions } as unknown as GamepadState, new Uint8Array(length)),
  );

  return {
    length,
    places: [...new Set(places)],
    parse: (report) => fill({ ...states[report[hat.at]! & 15]! }, report),
  };
}
