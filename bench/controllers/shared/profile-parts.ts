export const ON = 1;
export const NO_KEY = 255;
export const POLLING_1000_HZ = 2;

export const zeros = (count: number): number[] => Array(count).fill(0);

/** A curve of five points between the dead zones: the inputs, and the output for each. */
export const curve = (inputs: readonly number[], outputs = inputs): number[] => [
  ON,
  0,
  100,
  ...inputs.flatMap((input, index) => [input, outputs[index]!]),
];
export const quarters = [0, 64, 128, 191, 255];
export const linearCurve = curve(quarters);

/** The output of a stick or gyro that acts as the left stick (1) or the right one (2), with no axis inverted. */
export const output = (stick: 1 | 2, axes = 2): number[] => [ON, ...zeros(axes), 50, 50, stick, ...zeros(6)];
