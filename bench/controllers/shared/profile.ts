import type { KeyLayout } from '../keys.ts';
import { curve, NO_KEY, ON, output, POLLING_1000_HZ, quarters, linearCurve, zeros } from './profile-parts.ts';

const twoBytes = (value: number): number[] => [value >> 8, value & 255];

/** The dead zones at both ends, in per mille of the travel. The output keeps its full range. */
const deadzone = (start: number, end: number): number[] => [ON, ...[start, end, 0, 1000].flatMap(twoBytes)];
const noMapping = zeros(7);
const hairTrigger = [0, 1, 100];
/**
 * The curve of a trigger. It makes up for the dead zones: each quarter of the whole travel gives a quarter of the
 * output.
 */
const triggerCurve = curve([0, 57, 128, 198, 255], quarters);
const trigger = [0, 0, ...deadzone(50, 950), ...zeros(5), ...hairTrigger, ...triggerCurve];
const noKeys = [NO_KEY, NO_KEY, NO_KEY];
const gyro = (start: number, stick: 1 | 2): number[] => [
  0,
  ...noKeys,
  2,
  ...deadzone(start, 1000),
  ...linearCurve,
  ...output(stick, 3),
  50,
];

interface ProfileParts {
  keys: KeyLayout;
  /** The strengths of the four motors, in per cent. */
  motors: readonly number[];
  stickCurve?: readonly number[];
  /** The anti-jitter levels of the left and the right stick. 11 is the medium level. */
  antiJitter?: readonly number[];
  /** The touch thresholds of the touch areas. */
  touchKeys?: readonly number[];
}

/**
 * The values that the newer controllers share. The first and the last point of their stick curves lie a little further
 * inside.
 */
export const newerDefaults = {
  motors: [75, 75, 75, 75],
  stickCurve: curve([18, 67, 128, 189, 237]),
  antiJitter: [11, 11],
};

/** The image of a profile after a factory reset, in which no key is mapped. */
export function profileImage(name: string, parts: ProfileParts): number[] {
  const { keys, motors, stickCurve = linearCurve, antiJitter = [], touchKeys = [] } = parts;
  const general = [...motors, ...zeros(10), POLLING_1000_HZ, 0, 0, ...antiJitter];
  const stick = (side: 1 | 2): number[] => [ON, 0, ...deadzone(50, 1000), ...stickCurve, ...output(side)];
  return [
    ...Buffer.from(name.padEnd(32, '\0')),
    ...general,
    ...zeros(32 - general.length),
    ...zeros(16 * noMapping.length + keys.functionKeys.length * keys.functionKeyLength),
    ...trigger,
    ...trigger,
    ...stick(1),
    ...stick(2),
    ...gyro(0, 1),
    ...gyro(50, 2),
    ...touchKeys.flatMap((sensitivity) => [...noMapping, 0, ...twoBytes(sensitivity)]),
  ];
}
