import { NO_KEY, ON, output, POLLING_1000_HZ, linearCurve, zeros } from '../shared/profile-parts.ts';

/** The dead zones at both ends, in per cent of the travel. The output keeps its full range. */
const deadzone = (start: number, end: number): number[] => [ON, start, end, 0, 100];

const motors = [75, 75, 75, 75];
const audio = [0, 50, 50, 0, 50];
const general = [...motors, ...audio, ...zeros(5), POLLING_1000_HZ, ...zeros(17)];
/** 16 simple keys and two function keys, none of them mapped. */
const keys = [...zeros(16 * 7), ...zeros(2 * 159)];
const hairTrigger = [0, 1, 100];
const trigger = [0, 0, ...deadzone(5, 95), ...zeros(5), ...hairTrigger, ...linearCurve];
const stick = (side: 1 | 2): number[] => [ON, 0, ...deadzone(10, 100), ...linearCurve, ...output(side)];
const gyro = [0, NO_KEY, 2, ...deadzone(10, 100), ...linearCurve, ...output(1)];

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
