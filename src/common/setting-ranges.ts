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
 * The range of each number in a profile, by its name. If several objects have a number of that name, the object's name
 * comes first. The pages' sliders have these ranges, and numbers from elsewhere are limited to them.
 */
export const settingRanges = {
  leftMotor: motor,
  rightMotor: motor,
  ltMotor: motor,
  rtMotor: motor,
  stickResolution: upTo(4),
  motionControlPrecision: upTo(1),
  /** The code of a polling rate, such as 2 for 1000 Hz. `GlobalSetting.reportRate` is in hertz instead. */
  'extend.reportRate': upTo(5),
  triggerMode: upTo(1),
  'hairTrigger.mode': upTo(2),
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

/** Returns the range of the numbers in a `Deadzone`: up to 100 % of the travel, in the model's unit. */
export const deadzoneRange = ({ stepsPerPercent }: Pick<ResponseScale, 'stepsPerPercent'>): Range =>
  upTo(100 * stepsPerPercent);

/** The most keys that the player can choose for one key to press, or for activating the gyro. */
export const MAX_CHOSEN_KEYS = 3;
