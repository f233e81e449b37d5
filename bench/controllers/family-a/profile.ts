const ON = 1;
const NO_KEY = 255;
const POLLING_1000_HZ = 2;

const zeros = (count: number): number[] => Array(count).fill(0);

/** In per cent of the way; the output is not narrowed. */
const deadzone = (begin: number, end: number): number[] => [ON, begin, end, 0, 100];
const straightCurve = [ON, 0, 100, 0, 0, 64, 64, 128, 128, 191, 191, 255, 255];
/** Acts as the left stick, 1, or the right one, 2. */
const output = (stick: 1 | 2): number[] => [ON, 0, 0, 50, 50, stick, ...zeros(6)];

const motors = [75, 75, 75, 75];
const audio = [0, 50, 50, 0, 50];
const general = [...motors, ...audio, ...zeros(5), POLLING_1000_HZ, ...zeros(17)];
/** Sixteen keys that are mapped to nothing else, and two that could also play macros. */
const keys = [...zeros(16 * 7), ...zeros(2 * 159)];
const hairTrigger = [0, 1, 100];
const trigger = [0, 0, ...deadzone(5, 95), ...zeros(5), ...hairTrigger, ...straightCurve];
const stick = (side: 1 | 2): number[] => [ON, 0, ...deadzone(10, 100), ...straightCurve, ...output(side)];
const gyro = [0, NO_KEY, 2, ...deadzone(10, 100), ...straightCurve, ...output(1)];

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
