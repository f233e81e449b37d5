import type { Controls, Stick } from './controls.ts';

interface CalibratedPart {
  /**
   * The zone of its travel that the part is in: a quarter of a stick's rim, or one end of a trigger. Undefined between
   * zones.
   */
  zoneOf(controls: Controls): number | undefined;
  /** How often the part must enter another zone before it counts as calibrated. The first zone is only the start. */
  neededChanges: number;
}

/** Full turns of a stick, full pulls of a trigger, or seconds of the motion sensor. */
const ROUNDS = 3;
/** The distance from the centre where the rim of a stick begins. */
const RIM_DISTANCE = 0.9;

const quarterOf = ({ x, y }: Stick): number | undefined =>
  Math.hypot(x, y) < RIM_DISTANCE ? undefined : Math.floor((2 * Math.atan2(y, x)) / Math.PI);
const triggerEndOf = (trigger: number): number | undefined => (trigger % 255 ? undefined : trigger);

const parts: readonly CalibratedPart[] = [
  { zoneOf: ({ ls }) => quarterOf(ls), neededChanges: 4 * ROUNDS },
  { zoneOf: ({ rs }) => quarterOf(rs), neededChanges: 4 * ROUNDS },
  { zoneOf: ({ LeftTrigger }) => triggerEndOf(LeftTrigger), neededChanges: 2 * ROUNDS },
  { zoneOf: ({ RightTrigger }) => triggerEndOf(RightTrigger), neededChanges: 2 * ROUNDS },
  // The motion sensor only needs time: its zones are the seconds that pass.
  { zoneOf: () => Math.floor(performance.now() / 1000), neededChanges: ROUNDS },
];

/** The bits of the sticks and triggers: all parts but the motion sensor. */
const STICKS_AND_TRIGGERS = 0b1111;

interface Progress extends CalibratedPart {
  bit: number;
  lastZone?: number;
  zonesReached: number;
}

const [RUNNING, IDLE] = [0, 1];

/** Calibrates sticks that are turned three times, and triggers that are pulled three times. Runs until it is ended. */
export class Calibration {
  isRunning = false;
  /** One bit for each part that has been calibrated. */
  calibratedParts = 0;
  #progress: Progress[] = [];
  #hasReportedStart = false;

  /**
   * Two bytes for the input report: whether a calibration is running, and which parts have been calibrated. A plain
   * controller hides the calibration of the motion sensor, and the end of any other one.
   */
  statusBytes(isPlain: boolean): number[] {
    return [(isPlain ? this.#hasReportedStart : this.isRunning) ? RUNNING : IDLE, this.calibratedParts];
  }

  /** One bit for each part that is to be calibrated. */
  get requestedParts(): number {
    return this.#progress.reduce((bits, { bit }) => bits | bit, 0);
  }

  /** Starts the calibration of the parts with these bits. */
  start(requested: number): void {
    this.isRunning = true;
    this.calibratedParts = 0;
    this.#progress = parts
      .map((part, index) => ({ ...part, bit: 1 << index, zonesReached: 0 }))
      .filter(({ bit }) => requested & bit);
    this.#hasReportedStart ||= (requested & STICKS_AND_TRIGGERS) > 0;
  }

  end(isResultKept: boolean): void {
    this.isRunning = false;
    if (!isResultKept) this.calibratedParts = 0;
    this.#progress = [];
  }

  followControls(controls: Controls): void {
    for (const part of this.#progress) {
      const zone = part.zoneOf(controls);
      if (zone === undefined || zone === part.lastZone) continue;
      part.lastZone = zone;
      if (++part.zonesReached > part.neededChanges) this.calibratedParts |= part.bit;
    }
  }
}
