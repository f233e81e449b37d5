// Parts of the images of several families, as they are after a factory reset.

/** Settings that can be switched off begin with this byte. */
export const ON = 1;
export const NO_KEY = 255;
/** The numbers by which images tell which stick something controls. */
export const LEFT_STICK = 1;
export const RIGHT_STICK = 2;
export type StickNumber = typeof LEFT_STICK | typeof RIGHT_STICK;
/** The number that images store for 1000 input reports a second. */
export const REPORT_RATE_1000 = 2;

export const zeros = (count: number): number[] => Array(count).fill(0);

/** The type of a curve, and its curvature in per cent. */
const CURVE_SHAPE = [0, 100];

/**
 * The bytes of a curve through these points. Without `outputs`, it's a straight line. The inputs 0 and 255 are where the
 * dead zones at the beginning and the end of the travel meet the curve.
 */
export const curve = (inputs: readonly number[], outputs = inputs): number[] => {
  const points = inputs.flatMap((input, index) => [input, outputs[index]!]);
  return [ON, ...CURVE_SHAPE, ...points];
};
export const quarters = [0, 64, 128, 191, 255];
/** A curve whose output is the same as its input. */
export const linearCurve = curve(quarters);

/** The ratio of the axes, and the speed of the mouse, in per cent. */
const OUTPUT_SETTINGS = [50, 50];

/** The bytes for a stick or a gyro that controls a stick. No axis is inverted, and no keys are set for a wheel. */
export const output = (controlledStick: StickNumber, axisCount = 2): number[] => {
  const invertedAxes = zeros(axisCount);
  const wheelSettings = zeros(6);
  return [ON, ...invertedAxes, ...OUTPUT_SETTINGS, controlledStick, ...wheelSettings];
};
