import type { Controls, Stick } from './controls.ts';

interface Part {
  /** The stretch of its way that it is on. Undefined between them. */
  stretch(controls: Controls): number | undefined;
  /** So many times it has to come to another stretch. */
  needed: number;
}

const ROUNDS = 3;
const RIM = 0.9;

const quarter = ({ x, y }: Stick): number | undefined =>
  Math.hypot(x, y) < RIM ? undefined : Math.floor((2 * Math.atan2(y, x)) / Math.PI);
const pull = (trigger: number): number | undefined => (trigger % 255 ? undefined : trigger);

const parts: readonly Part[] = [
  { stretch: ({ ls }) => quarter(ls), needed: 4 * ROUNDS },
  { stretch: ({ rs }) => quarter(rs), needed: 4 * ROUNDS },
  { stretch: ({ LeftTrigger }) => pull(LeftTrigger), needed: 2 * ROUNDS },
  { stretch: ({ RightTrigger }) => pull(RightTrigger), needed: 2 * ROUNDS },
  // The motion sensor only has to be left alone for so many seconds.
  { stretch: () => Math.floor(performance.now() / 1000), needed: ROUNDS },
];

/** All but the motion sensor. */
const MOVED = 0b1111;

interface Progress extends Part {
  bit: number;
  last?: number;
  done: number;
}

const [UNDER_WAY, IDLE] = [0, 1];

/** Sticks are to be turned and triggers to be pulled three times. Who asked for it says when it is over. */
export class Calibration {
  isOn = false;
  /** A bit for each part that is done. */
  passed = 0;
  #progress: Progress[] = [];
  #hasMoved = false;

  /** The mode, and the parts that are done. A plain one hides the motion sensor, and that anything is over. */
  report(isPlain: boolean): number[] {
    return [(isPlain ? this.#hasMoved : this.isOn) ? UNDER_WAY : IDLE, this.passed];
  }

  /** Of the parts that it is for. */
  get bits(): number {
    return this.#progress.reduce((bits, { bit }) => bits | bit, 0);
  }

  /** Begins with the parts of these bits. */
  begin(bits: number): void {
    this.isOn = true;
    this.passed = 0;
    this.#progress = parts
      .map((part, index) => ({ ...part, bit: 1 << index, done: 0 }))
      .filter(({ bit }) => bits & bit);
    this.#hasMoved ||= (bits & MOVED) > 0;
  }

  end(isKept: boolean): void {
    this.isOn = false;
    if (!isKept) this.passed = 0;
    this.#progress = [];
  }

  watch(controls: Controls): void {
    for (const part of this.#progress) {
      const stretch = part.stretch(controls);
      if (stretch === undefined || stretch === part.last) continue;
      part.last = stretch;
      if (++part.done > part.needed) this.passed |= part.bit;
    }
  }
}
