import { NO_KEY, ON, output, POLLING_1000_HZ, straight, zeros } from '../shared/profile-parts.ts';

/** In per cent of the way; the output is not narrowed. */
const deadzone = (begin: number, end: number): number[] => [ON, begin, end, 0, 100];

const motors = [75, 75, 75, 75];
const audio = [0, 50, 50, 0, 50];
const general = [...motors, ...audio, ...zeros(5), POLLING_1000_HZ, ...zeros(17)];
/** Sixteen keys that are mapped to nothing else, and two that could also play macros. */
const keys = [...zeros(16 * 7), ...zeros(2 * 159)];
const hairTrigger = [0, 1, 100];
const trigger = [0, 0, ...deadzone(5, 95), ...zeros(5), ...hairTrigger, ...straight];
const stick = (side: 1 | 2): number[] => [ON, 0, ...deadzone(10, 100), ...straight, ...output(side)];
const gyro = [0, NO_KEY, 2, ...deadzone(10, 100), ...straight, ...output(1)];

export const profileImage = (name: string): number[] => [
  ...Buffer.from(name.padEnd(32, '\0')),
  ...general,
  ...keys,
  ...trigger,
  ...trigger,
  ...stick(1),
  ...stick(2),
  ...gyro,
  ...gyro,
];
