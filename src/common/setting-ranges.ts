import type { ResponseScale } from './models.ts';

export interface Range {
  readonly min: number;
  readonly max: number;
}

const upTo = (max: number): Range => ({ min: 0, max });
const percent = upTo(100);
const motor = upTo(4);
const milliseconds = upTo(65_535);

/**
 * The ranges of a profile's numbers, by their names. If a name has several meanings, that of its record stands before
 * it. The ranges limit the sliders, and all numbers that come from a controller or the clipboard. Only the drivers know
 * the ranges of other numbers.
 */
export const ranges = {
  leftMotor: motor,
  rightMotor: motor,
  ltMotor: motor,
  rtMotor: motor,
  stickResolution: upTo(4),
  motionControlPrecision: upTo(1),
  /** The number of a polling rate. `GlobalSetting.reportRate` is in hertz instead. */
  'extend.reportRate': upTo(5),
  triggerMode: upTo(1),
  'hairTrigger.mode': upTo(2),
  /** Presses per second. */
  turbo: upTo(30),
  sensitivity: percent,
  cycleTime: milliseconds,
  hold: milliseconds,
  delay: milliseconds,
  beginRange: percent,
  endRange: percent,
  type: upTo(3),
  curvature: percent,
  x: percent,
  y: percent,
  outputType: upTo(4),
  axisRatio: percent,
  cross: percent,
  mouseDpi: percent,
  stickSensitivity: percent,
  stickSensitivityX: percent,
  activateBehavior: upTo(3),
  orientation: upTo(2),
};

export const deadzoneRange = ({ deadzoneSteps }: Pick<ResponseScale, 'deadzoneSteps'>): Range =>
  upTo(100 * deadzoneSteps);

/** How many keys one key can press at once, and how many keys can be set to activate the gyro. */
export const MOST_KEYS = 3;
