import type { Controls, Stick } from './controls.ts';

/** A byte of the input report, and the bit in it that is set while a key is pressed. */
type KeyBit = readonly [at: number, mask: number];
/** The positions of an axis' high and low byte, or of its only byte. */
type AxisBytes = readonly [high: number, low?: number];

/** Where an input report has a set of controls. */
export interface ControlsLayout {
  /** The bits of each key, by the key's name. Some keys have two. */
  keys: Readonly<Record<string, readonly KeyBit[]>>;
  /** The position of the byte whose lower half is the D-pad's direction. By default, `keys` has the directions. */
  hatAt?: number;
  axes: readonly [leftX: AxisBytes, leftY: AxisBytes, rightX: AxisBytes, rightY: AxisBytes];
  /** Whether the axes are signed numbers, which are positive for up. Unsigned ones are greatest for down. */
  signed?: boolean;
  triggersAt: readonly [left: number, right: number];
}

/** The layout of a family's input reports. Except in `mapped`, the controls are those before the player's mappings. */
export interface InputLayout extends ControlsLayout {
  /** The first bytes of all reports, which identify them. */
  header: readonly number[];
  /** The controls after the player's mappings, as games see them. Some families don't report them. */
  mapped?: ControlsLayout;
  /** Where the report has whether the battery is charging (1 or 0), and its level in per cent. */
  battery?: { chargingAt: number; levelAt: number };
  /** The position of the lights' colours. By default, separate reports have them. */
  lightsAt?: number;
  /** The position of the bytes from `Calibration.statusBytes`. */
  calibrationAt?: number;
  /** Tells for which key a macro is being recorded. By default, separate reports do that. */
  recordedKey?: {
    at: number;
    /** The value that stands for each function key. By default, it's the code of the key. */
    functionKeyValues?: readonly number[];
  };
}

const REPORT_LENGTH = 64;
const HAT_MASK = 0b1111;
const HAT_RELEASED = 8;
/** The values for the directions, as these lie on the D-pad: the first row has up left, up and up right. */
const HAT_VALUES = [
  [7, 0, 1],
  [6, HAT_RELEASED, 2],
  [5, 4, 3],
];

/** Returns the value for the pressed keys of the D-pad. Opposite keys cancel each other out. */
function hatValueOf(pressedKeys: ReadonlySet<string>): number {
  const oneIfPressed = (key: string): number => (pressedKeys.has(key) ? 1 : 0);
  // The table's centre is in row 1 and column 1.
  const row = 1 + oneIfPressed('Under') - oneIfPressed('Up');
  const column = 1 + oneIfPressed('Right') - oneIfPressed('Left');
  return HAT_VALUES[row]![column]!;
}

export const keysOf = (layout: InputLayout): string[] => {
  // `keys` can lack the D-pad, which can have a direction instead, and the triggers, which have a position.
  const keysOnAllControllers = ['Up', 'Under', 'Left', 'Right', 'L2', 'R2'];
  return [...new Set([...keysOnAllControllers, ...Object.keys(layout.keys)])];
};

/** A controller's current input report. All changes on the controller are written into it at once. */
export class InputReport {
  readonly #bytes = Buffer.alloc(REPORT_LENGTH);
  /** The last result of `current`. Undefined if the report has changed since. */
  #snapshot: Buffer | undefined;

  constructor(readonly layout: InputLayout) {
    this.write(0, layout.header);
  }

  /**
   * A copy of the report that never changes. An unchanged report is the same buffer again, so callers can recognise it.
   */
  get current(): Buffer {
    return (this.#snapshot ??= Buffer.from(this.#bytes));
  }

  write(at: number, values: readonly number[]): void {
    const isUnchanged = values.every((value, index) => this.#bytes[at + index] === value);
    if (isUnchanged) return;
    this.#bytes.set(values, at);
    this.#snapshot = undefined;
  }

  /** Writes the controls before and after the player's mappings. */
  setControls(heldControls: Controls, mappedControls: Controls): void {
    this.#writeControls(this.layout, heldControls);
    if (this.layout.mapped) this.#writeControls(this.layout.mapped, mappedControls);
  }

  /** Moves both sticks to a position, before and after the player's mappings. */
  moveSticks(stick: Stick): void {
    this.#writeSticks(this.layout, stick, stick);
    if (this.layout.mapped) this.#writeSticks(this.layout.mapped, stick, stick);
  }

  #writeControls(layout: ControlsLayout, controls: Controls): void {
    const { pressed: pressedKeys, ls, rs, LeftTrigger, RightTrigger } = controls;
    for (const [key, keyBits] of Object.entries(layout.keys)) {
      const isPressed = pressedKeys.has(key);
      for (const [at, mask] of keyBits) this.#writeBits(at, mask, isPressed ? mask : 0);
    }
    if (layout.hatAt !== undefined) this.#writeBits(layout.hatAt, HAT_MASK, hatValueOf(pressedKeys));
    this.#writeSticks(layout, ls, rs);
    const [leftTriggerAt, rightTriggerAt] = layout.triggersAt;
    this.write(leftTriggerAt, [LeftTrigger]);
    this.write(rightTriggerAt, [RightTrigger]);
  }

  #writeSticks({ axes, signed }: ControlsLayout, ls: Stick, rs: Stick): void {
    const positions = signed ? [ls.x, -ls.y, rs.x, -rs.y] : [ls.x, ls.y, rs.x, rs.y];
    axes.forEach((axis, index) => this.#writeAxis(axis, positions[index]!, signed));
  }

  /** Replaces the bits of a byte that the mask selects. */
  #writeBits(at: number, mask: number, bits: number): void {
    this.write(at, [(this.#bytes[at]! & ~mask) | bits]);
  }

  /** Writes the position of a stick's axis, from -1 to 1, into one or two bytes. */
  #writeAxis([highAt, lowAt]: AxisBytes, position: number, signed?: boolean): void {
    const stepsToEnd = lowAt === undefined ? 0x80 : 0x8000;
    // There is one step less above the centre than below: a signed byte goes from -128 to 127.
    const steps = Math.round(position * (position > 0 ? stepsToEnd - 1 : stepsToEnd));
    const stored = signed ? steps : steps + stepsToEnd;
    if (lowAt === undefined) return this.write(highAt, [stored & 255]);
    this.write(highAt, [(stored >> 8) & 255]);
    this.write(lowAt, [stored & 255]);
  }
}
