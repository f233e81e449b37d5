import { highByteFirst } from '../bytes.ts';
import type { KeyLayout } from '../keys.ts';
import {
  curve,
  LEFT_STICK,
  linearCurve,
  NO_KEY,
  ON,
  output,
  quarters,
  REPORT_RATE_1000,
  RIGHT_STICK,
  zeros,
  type StickNumber,
} from './profile-parts.ts';

/** In per mille. */
const TRAVEL_END = 1000;
/** The bytes of dead zones. The travel from `start` to `end`, in per mille, gives the whole output. */
const deadzones = (start: number, end = TRAVEL_END): number[] => {
  const wholeOutput = [0, 1000];
  return [ON, ...[start, end, ...wholeOutput].flatMap(highByteFirst)];
};
/** The bytes of a key that acts as itself, without turbo. */
const unmappedKey = zeros(7);
/** The hair trigger is off (0). Its range follows, in per cent of the travel. */
const hairTrigger = [0, 1, 100];
/** The curve of a trigger. It makes up for the dead zones: half of the travel gives half of the output. */
const triggerCurve = curve([0, 57, 128, 198, 255], quarters);
const noTurbo = zeros(2);
const noMapping = zeros(5);
const trigger = [...noTurbo, ...deadzones(50, 950), ...noMapping, ...hairTrigger, ...triggerCurve];

/** The bytes of a stick that controls itself. */
const stick = (stickNumber: StickNumber, stickCurve: readonly number[]): number[] => {
  const circularRange = [ON, 0];
  return [...circularRange, ...deadzones(50), ...stickCurve, ...output(stickNumber)];
};

const GYRO_OFF = 0;
const GYRO_AXES = 3;
const activationKeys = [NO_KEY, NO_KEY, NO_KEY];
/** With this setting of the gyro, rolling the controller moves the output sideways. */
const GYRO_ROLL = 2;
/** In per cent. */
const GYRO_SENSITIVITY = 50;
/** The bytes of a use of the gyro, which is off. Turned on, it moves a stick. `centreDeadzone` is in per mille. */
const gyroUse = (controlledStick: StickNumber, centreDeadzone: number): number[] => [
  GYRO_OFF,
  ...activationKeys,
  GYRO_ROLL,
  ...deadzones(centreDeadzone),
  ...linearCurve,
  ...output(controlledStick, GYRO_AXES),
  GYRO_SENSITIVITY,
];

interface ProfileParts {
  keys: KeyLayout;
  /** The strengths of the motors, in per cent. */
  motors: readonly number[];
  /** The curve of both sticks. By default, it's a straight line. */
  stickCurve?: readonly number[];
  /** How much jitter of the left and the right stick is suppressed. 11 is the medium level. */
  antiJitter?: readonly number[];
  /** The threshold of each touch area. A higher threshold needs a firmer touch. */
  touchThresholds?: readonly number[];
}

/** What the H5ProCE and the W4_8K have in common. Their stick curve is a straight line that doesn't reach the ends. */
export const newerDefaults = {
  motors: [75, 75, 75, 75],
  stickCurve: curve([18, 67, 128, 189, 237]),
  antiJitter: [11, 11],
};

const NAME_LENGTH = 32;
const GENERAL_LENGTH = 32;
const SIMPLE_KEY_COUNT = 16;
const TOUCH_TRIGGER_MODE = 0;

/** The bytes of an image between the profile's name and the keys. What the family doesn't have is 0. */
function generalSettings({ motors, antiJitter = [] }: ProfileParts): number[] {
  const soundAndKeys = zeros(10);
  const gyroPrecisionAndStickResolution = [0, 0];
  const settings = [
    ...motors,
    ...soundAndKeys,
    REPORT_RATE_1000,
    ...gyroPrecisionAndStickResolution,
    ...antiJitter,
  ];
  return [...settings, ...zeros(GENERAL_LENGTH - settings.length)];
}

/** Returns the image of a profile after a factory reset. */
export function factoryProfileImage(name: string, parts: ProfileParts): number[] {
  const { keys, stickCurve = linearCurve, touchThresholds = [] } = parts;
  return [
    ...Buffer.from(name.padEnd(NAME_LENGTH, '\0')),
    ...generalSettings(parts),
    ...Array.from({ length: SIMPLE_KEY_COUNT }, () => unmappedKey).flat(),
    ...zeros(keys.functionKeys.length * keys.functionKeyLength),
    // The left and the right trigger.
    ...trigger,
    ...trigger,
    ...stick(LEFT_STICK, stickCurve),
    ...stick(RIGHT_STICK, stickCurve),
    // The two uses of the gyro: Aim, and then Tilt.
    ...gyroUse(LEFT_STICK, 0),
    ...gyroUse(RIGHT_STICK, 50),
    ...touchThresholds.flatMap((threshold) => [
      ...unmappedKey,
      TOUCH_TRIGGER_MODE,
      ...highByteFirst(threshold),
    ]),
  ];
}
