export const ON = 1;
export const NO_KEY = 255;
export const POLLING_1000_HZ = 2;

export const zeros = (count: number): number[] => Array(count).fill(0);

/** Five points, between the dead zones. */
export const curve = (ways: readonly number[], outputs = ways): number[] => [
  ON,
  0,
  100,
  ...ways.flatMap((way, index) => [way, outputs[index]!]),
];
export const quarters = [0, 64, 128, 191, 255];
export const straight = curve(quarters);

/** Acts as the left stick, 1, or the right one, 2, with none of its axes turned round. */
export const output = (stick: 1 | 2, axes = 2): number[] => [ON, ...zeros(axes), 50, 50, stick, ...zeros(6)];
