import type { KeyLayout } from '../keys.ts';
import { curve, NO_KEY, ON, output, POLLING_1000_HZ, quarters, straight, zeros } from './profile-parts.ts';

const twoBytes = (value: number): number[] => [value >> 8, value & 255];

/** In per mille of the way; the output is not narrowed. */
const deadzone = (begin: number, end: number): number[] => [ON, ...[begin, end, 0, 1000].flatMap(twoBytes)];
const mapping = zeros(7);
const hairTrigger = [0, 1, 100];
/** Reaches each quarter of its output with a quarter of the whole way. */
const triggerCurve = curve([0, 57, 128, 198, 255], quarters);
const trigger = [0, 0, ...deadzone(50, 950), ...zeros(5), ...hairTrigger, ...triggerCurve];
const noKeys = [NO_KEY, NO_KEY, NO_KEY];
const gyro = (begin: number, stick: 1 | 2): number[] => [
  0,
  ...noKeys,
  2,
  ...deadzone(begin, 1000),
  ...straight,
  ...output(stick, 3),
  50,
];

interface ProfileParts {
  keys: KeyLayout;
  /** The strengths of the four motors, in per cent. */
  motors: readonly number[];
  stickCurve?: readonly number[];
  /** Of the left and the right stick; 11 is the middle. */
  antiJitter?: readonly number[];
  /** How hard the touch areas have to be touched. */
  touchKeys?: readonly number[];
}

/** What the newer controllers have in common. Their sticks are a little softer at both ends. */
export const newer = {
  motors: [75, 75, 75, 75],
  stickCurve: curve([18, 67, 128, 189, 237]),
  antiJitter: [11, 11],
};

/** As it leaves the factory, with every key as itself. */
export function profileImage(name: string, parts: ProfileParts): number[] {
  const { keys, motors, stickCurve = straight, antiJitter = [], touchKeys = [] } = parts;
  const general = [...motors, ...zeros(10), POLLING_1000_HZ, 0, 0, ...antiJitter];
  const stick = (side: 1 | 2): number[] => [ON, 0, ...deadzone(50, 1000), ...stickCurve, ...output(side)];
  return [
    ...Buffer.from(name.padEnd(32, '\0')),
    ...general,
    ...zeros(32 - general.length),
    ...zeros(16 * mapping.length + keys.functionKeys.length * keys.functionLength),
    ...trigger,
    ...trigger,
    ...stick(1),
    ...stick(2),
    ...gyro(0, 1),
    ...gyro(50, 2),
    ...touchKeys.flatMap((sensitivity) => [...mapping, 0, ...twoBytes(sensitivity)]),
  ];
}
