import type { Controls, Stick } from './controls.ts';

/** A key's bit, and the two bytes or the only byte of an axis. */
type Bit = readonly [at: number, mask: number];
type Axis = readonly [high: number, low?: number];

/** The positions of the controls in an input report, counted in bytes from its beginning. */
export interface ControlsLayout {
  keys: Readonly<Record<string, readonly Bit[]>>;
  /**
   * The lower four bits of this byte are the direction of the D-pad. If undefined, the D-pad has one bit for each
   * direction.
   */
  hat?: number;
  axes: readonly [leftX: Axis, leftY: Axis, rightX: Axis, rightY: Axis];
  /**
   * The axes are signed numbers, with up as positive. Otherwise, they are unsigned, with down as the greatest value.
   */
  signed?: boolean;
  triggers: readonly [left: number, right: number];
}

/** The layout of a family's input reports. */
export interface InputLayout extends ControlsLayout {
  /** The first bytes of the report, which identify it. */
  header: readonly number[];
  /** The second set of controls, as games see them. Some families don't report it. */
  mapped?: ControlsLayout;
  /** The positions of the charging state, 1 while it is charging, and the battery level in per cent. */
  battery?: readonly [charging: number, level: number];
  /** The position of the lights' colours. If undefined, the controller sends them in reports of their own. */
  lights?: number;
  /**
   * The position of the calibration's state: 1 if none is running. The next byte has a bit for each calibrated part.
   */
  calibration?: number;
  /**
   * The position of the key whose macro is being recorded. It is stored as the key's code, or as one of `values` in the
   * order of the keys. If undefined, the controller reports the recording by itself.
   */
  macro?: { at: number; values?: readonly number[] };
}

const REPORT_LENGTH = 64;
const RELEASED = 8;
/** The values for the directions of the D-pad, from up left to down right. */
const HAT_VALUES = [
  [7, 0, 1],
  [6, RELEASED, 2],
  [5, 4, 3],
];

function hatOf(pressed: ReadonlySet<string>): number {
  const count = (key: string): number => (pressed.has(key) ? 1 : 0);
  const row = 1 + count('Under') - count('Up');
  const column = 1 + count('Right') - count('Left');
  return HAT_VALUES[row]![column]!;
}

export const keysOf = (layout: InputLayout): string[] => [
  ...new Set(['Up', 'Under', 'Left', 'Right', 'L2', 'R2', ...Object.keys(layout.keys)]),
];

/** The input report of a controller, which is updated in place. */
export class InputReport {
  readonly #bytes = Buffer.alloc(REPORT_LENGTH);
  #snapshot: Buffer | undefined;

  constructor(readonly layout: InputLayout) {
    this.write(0, layout.header);
  }

  /** The current report. The buffer never changes, so it can be kept. */
  get current(): Buffer {
    return (this.#snapshot ??= Buffer.from(this.#bytes));
  }

  write(at: number, values: readonly number[]): void {
    if (values.every((value, index) => this.#bytes[at + index] === value)) return;
    this.#bytes.set(values, at);
    this.#snapshot = undefined;
  }

  /** Writes the controls into the report: as they are held, and as games see them. */
  setControls(controls: Controls, mapped: Controls): void {
    this.#writeControls(this.layout, controls);
    if (this.layout.mapped) this.#writeControls(this.layout.mapped, mapped);
  }

  /** Moves both sticks to a position, also in the part that games see. */
  moveSticks(stick: Stick): void {
    this.#writeSticks(this.layout, stick, stick);
    if (this.layout.mapped) this.#writeSticks(this.layout.mapped, stick, stick);
  }

  #writeControls(layout: ControlsLayout, controls: Controls): void {
    const { pressed, ls, rs, LeftTrigger, RightTrigger } = controls;
    for (const [key, bits] of Object.entries(layout.keys))
      for (const [at, mask] of bits) this.#writeBits(at, mask, pressed.has(key) ? mask : 0);
    if (layout.hat !== undefined) this.#writeBits(layout.hat, 15, hatOf(pressed));
    this.#writeSticks(layout, ls, rs);
    this.write(layout.triggers[0], [LeftTrigger]);
    this.write(layout.triggers[1], [RightTrigger]);
  }

  #writeSticks({ axes, signed }: ControlsLayout, ls: Stick, rs: Stick): void {
    const positions = signed ? [ls.x, -ls.y, rs.x, -rs.y] : [ls.x, ls.y, rs.x, rs.y];
    axes.forEach((axis, index) => this.#writeAxis(axis, positions[index]!, signed));
  }

  #writeBits(at: number, mask: number, bits: number): void {
    this.write(at, [(this.#bytes[at]! & ~mask) | bits]);
  }

  #writeAxis([high, low]: Axis, position: number, signed?: boolean): void {
    const half = low === undefined ? 128 : 32_768;
    const distance = Math.round(position * (position > 0 ? half - 1 : half));
    const stored = signed ? distance : distance + half;
    if (low === undefined) this.write(high, [stored & 255]);
    else {
      this.write(high, [(stored >> 8) & 255]);
      this.write(low, [stored & 255]);
    }
  }
}
