import type { Controls, Stick } from './controls.ts';

/** A stick, a trigger or the motion sensor. */
interface CalibratedPart {
  /** Returns the region in which the part is, such as a quarter of a stick's rim. Undefined between regions. */
  regionOf(controls: Controls): number | undefined;
  /** The part is calibrated once it has moved from one region to another this often. */
  neededMoves: number;
}

/** What a calibration needs: full turns of a stick, full pulls of a trigger, or seconds for the motion sensor. */
const ROUNDS = 3;
/** How far a stick must be from its centre to count as at its rim, which is at 1. */
const RIM_DISTANCE = 0.9;

/** Returns which quarter of its rim a stick touches. Undefined if the stick is further inside. */
function quarterOf({ x, y }: Stick): number | undefined {
  const isAtRim = Math.hypot(x, y) >= RIM_DISTANCE;
  const angleInQuarters = Math.atan2(y, x) / (Math.PI / 2);
  return isAtRim ? Math.floor(angleInQuarters) : undefined;
}

const FULLY_PULLED = 255;
/** A trigger has two regions: released and fully pulled. In between, it's in none. */
const triggerRegionOf = (position: number): number | undefined =>
  position === 0 || position === FULLY_PULLED ? position : undefined;

/**
 * All parts that can be calibrated, in the order of their bits in commands and reports, the lowest first. A full turn
 * moves a stick to another region 4 times, and a full pull moves a trigger 2 times.
 */
const parts: readonly CalibratedPart[] = [
  { regionOf: ({ ls }) => quarterOf(ls), neededMoves: 4 * ROUNDS },
  { regionOf: ({ rs }) => quarterOf(rs), neededMoves: 4 * ROUNDS },
  { regionOf: ({ LeftTrigger }) => triggerRegionOf(LeftTrigger), neededMoves: 2 * ROUNDS },
  { regionOf: ({ RightTrigger }) => triggerRegionOf(RightTrigger), neededMoves: 2 * ROUNDS },
  // The motion sensor needs no moves, only time. So each second counts as another region.
  { regionOf: () => Math.floor(performance.now() / 1000), neededMoves: ROUNDS },
];

/** The bits that stand for the sticks and triggers in commands and reports. */
const STICKS_AND_TRIGGERS = 0b1111;

interface Progress extends CalibratedPart {
  bit: number;
  /** The region in which the part was last. Undefined if it hasn't been in any yet. */
  lastRegion?: number;
  moveCount: number;
}

const [RUNNING, IDLE] = [0, 1];

/** A controller's calibration. When all parts have been calibrated, it still runs until `end` is called. */
export class Calibration {
  isRunning = false;
  /** The parts that have been calibrated, with a bit for each. */
  calibratedParts = 0;
  #progress: Progress[] = [];
  /** Whether a calibration of sticks or triggers has ever begun. Stays true after its end. */
  #wereControlsEverCalibrated = false;

  /** Returns the state for the input report. Plain controllers report a calibration's beginning, but never its end. */
  statusBytes(isPlain: boolean): number[] {
    const isReportedAsRunning = isPlain ? this.#wereControlsEverCalibrated : this.isRunning;
    return [isReportedAsRunning ? RUNNING : IDLE, this.calibratedParts];
  }

  /** The parts that the running calibration is for, with a bit for each. */
  get requestedParts(): number {
    return this.#progress.reduce((bits, { bit }) => bits | bit, 0);
  }

  start(requestedParts: number): void {
    this.isRunning = true;
    this.calibratedParts = 0;
    const allParts = parts.map((part, index) => ({ ...part, bit: 1 << index, moveCount: 0 }));
    this.#progress = allParts.filter(({ bit }) => (requestedParts & bit) !== 0);
    if ((requestedParts & STICKS_AND_TRIGGERS) !== 0) this.#wereControlsEverCalibrated = true;
  }

  end(isResultKept: boolean): void {
    this.isRunning = false;
    if (!isResultKept) this.calibratedParts = 0;
    this.#progress = [];
  }

  /**
   * Notes which parts have moved often enough to be calibrated. Call this when the controls have moved, and also
   * regularly, as the motion sensor's region changes with time.
   */
  followControls(controls: Controls): void {
    for (const part of this.#progress) {
      const region = part.regionOf(controls);
      if (region === undefined || region === part.lastRegion) continue;
      // Getting into the first region isn't a move from one region to another.
      if (part.lastRegion !== undefined) part.moveCount += 1;
      part.lastRegion = region;
      if (part.moveCount >= part.neededMoves) this.calibratedParts |= part.bit;
    }
  }
}
