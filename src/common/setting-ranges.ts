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
 * By the names that a profile's numbers have in every section. Sliders keep to them, and so does what comes from a
 * controller or the clipboard. The drivers know how far the others go.
 */
export const ranges = {
  leftMotor: motor,
  rightMotor: motor,
  ltMotor: motor,
  rtMotor: motor,
  stickResolution: upTo(4),
  motionControlPrecision: upTo(1),
  /** A step in this record, and in another one Hertz. */
  'extend.reportRate': upTo(5),
  triggerMode: upTo(1),
  'hairTrigger.mode': upTo(2),
  /** Presses a second. */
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

/** What one key can do at once, and how many can switch the gyro on. */
export const MOST_KEYS = 3;
