import type { Controls, Stick } from './controls.ts';

type Bit = readonly [at: number, mask: number];
type Axis = readonly [high: number, low?: number];

/** Where the controls are. Places count from the report's first byte. */
export interface ControlsLayout {
  keys: Readonly<Record<string, readonly Bit[]>>;
  /** The low half of this byte is the D-pad's direction. Without one, the D-pad has bits like other keys. */
  hat?: number;
  axes: readonly [leftX: Axis, leftY: Axis, rightX: Axis, rightY: Axis];
  /** The axes have a sign, and up is positive. */
  signed?: boolean;
  triggers: readonly [left: number, right: number];
}

/** Where a family's input report holds what. */
export interface InputLayout extends ControlsLayout {
  /** The report's first bytes, by which it is known. */
  mark: readonly number[];
  /** Some families also report the controls as games see them. */
  mapped?: ControlsLayout;
  /** 1 while charging, and per cent. */
  battery?: readonly [charging: number, level: number];
  /** Where the bytes begin that tell what the lights show. Without them, it tells so by itself. */
  lights?: number;
  /** 1 unless a calibration is under way; the next byte tells which parts are done. */
  calibration?: number;
  /**
   * Tells which key a macro is being recorded for, by its code, or by these values in the order of the keys.
   * Without a place, the controller tells so by itself.
   */
  macro?: { at: number; values?: readonly number[] };
}

const LENGTH = 64;
const RELEASED = 8;
/** From up left to down right. */
const HAT = [
  [7, 0, 1],
  [6, RELEASED, 2],
  [5, 4, 3],
];

function hatOf(pressed: ReadonlySet<string>): number {
  const towards = (key: string): number => (pressed.has(key) ? 1 : 0);
  return HAT[1 + towards('Under') - towards('Up')]![1 + towards('Right') - towards('Left')]!;
}

export const keysOf = (layout: InputLayout): string[] => [
  ...new Set(['Up', 'Under', 'Left', 'Right', 'L2', 'R2', ...Object.keys(layout.keys)]),
];

export class InputReport {
  readonly #bytes = Buffer.alloc(LENGTH);
  #handedOut: Buffer | undefined;

  constructor(readonly layout: InputLayout) {
    this.put(0, layout.mark);
  }

  /** The report as it is now. It never changes, so whoever gets it may keep it. */
  get current(): Buffer {
    return (this.#handedOut ??= Buffer.from(this.#bytes));
  }

  put(at: number, values: readonly number[]): void {
    if (values.every((value, index) => this.#bytes[at + index] === value)) return;
    this.#bytes.set(values, at);
    this.#handedOut = undefined;
  }

  /** The second are the controls as games see them. */
  show(controls: Controls, mapped: Controls): void {
    this.#showControls(this.layout, controls);
    if (this.layout.mapped) this.#showControls(this.layout.mapped, mapped);
  }

  /** Puts both sticks there, as games see them too. */
  moveSticks(stick: Stick): void {
    this.#showSticks(this.layout, stick, stick);
    if (this.layout.mapped) this.#showSticks(this.layout.mapped, stick, stick);
  }

  #showControls(layout: ControlsLayout, controls: Controls): void {
    const { pressed, ls, rs, LeftTrigger, RightTrigger } = controls;
    for (const [key, bits] of Object.entries(layout.keys))
      for (const [at, mask] of bits) this.#putBits(at, mask, pressed.has(key) ? mask : 0);
    if (layout.hat !== undefined) this.#putBits(layout.hat, 15, hatOf(pressed));
    this.#showSticks(layout, ls, rs);
    this.put(layout.triggers[0], [LeftTrigger]);
    this.put(layout.triggers[1], [RightTrigger]);
  }

  #showSticks({ axes, signed }: ControlsLayout, ls: Stick, rs: Stick): void {
    const positions = signed ? [ls.x, -ls.y, rs.x, -rs.y] : [ls.x, ls.y, rs.x, rs.y];
    axes.forEach((axis, index) => this.#putAxis(axis, positions[index]!, signed));
  }

  #putBits(at: number, mask: number, bits: number): void {
    this.put(at, [(this.#bytes[at]! & ~mask) | bits]);
  }

  #putAxis([high, low]: Axis, position: number, signed?: boolean): void {
    const half = low === undefined ? 128 : 32_768;
    const distance = Math.round(position * (position > 0 ? half - 1 : half));
    const stored = signed ? distance : distance + half;
    if (low === undefined) this.put(high, [stored & 255]);
    else {
      this.put(high, [(stored >> 8) & 255]);
      this.put(low, [stored & 255]);
    }
  }
}
