import {
  LEFT_STICK,
  linearCurve,
  NO_KEY,
  ON,
  output,
  REPORT_RATE_1000,
  RIGHT_STICK,
  zeros,
  type StickNumber,
} from '../shared/profile-parts.ts';

/** The bytes of dead zones. The travel from `start` to `end`, in per cent, gives the whole output. */
const deadzones = (start: number, end = 100): number[] => {
  const wholeOutput = [0, 100];
  return [ON, start, end, ...wholeOutput];
};

/** The strengths of the motors, in per cent. */
const motors = [75, 75, 75, 75];
/** The headset's sound is off (0). Its volume, its mixer and its microphone's sensitivity are 50 %. */
const audio = [0, 50, 50, 0, 50];
const keySettings = zeros(5);
const unusedBytes = zeros(17);
const generalSettings = [...motors, ...audio, ...keySettings, REPORT_RATE_1000, ...unusedBytes];
/** 16 simple keys of 7 bytes and two function keys of 159 bytes. None of them is mapped. */
const keys = [...zeros(16 * 7), ...zeros(2 * 159)];
/** The hair trigger is off (0). Its range follows, in per cent of the travel. */
const hairTrigger = [0, 1, 100];
const noTurbo = zeros(2);
const noMapping = zeros(5);
const trigger = [...noTurbo, ...deadzones(5, 95), ...noMapping, ...hairTrigger, ...linearCurve];

/** The bytes of a stick that controls itself. */
const stick = (stickNumber: StickNumber): number[] => {
  const circularRange = [ON, 0];
  return [...circularRange, ...deadzones(10), ...linearCurve, ...output(stickNumber)];
};

const GYRO_OFF = 0;
/** With this setting of the gyro, rolling the controller moves the output sideways. */
const GYRO_ROLL = 2;
/** The gyro is off, and no key activates it. If the player turns it on, it moves the left stick. */
const gyro = [GYRO_OFF, NO_KEY, GYRO_ROLL, ...deadzones(10), ...linearCurve, ...output(LEFT_STICK)];

const NAME_LENGTH = 32;

/** Returns the image of a profile after a factory reset. */
export const factoryProfileImage = (name: string): number[] => [
  ...Buffer.from(name.padEnd(NAME_LENGTH, '\0')),
  ...generalSettings,
  ...keys,
  // The left and the right trigger.
  ...trigger,
  ...trigger,
  ...stick(LEFT_STICK),
  ...stick(RIGHT_STICK),
  // The two uses of the gyro: Aim, and then Tilt.
  ...gyro,
  ...gyro,
];
