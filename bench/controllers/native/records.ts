import { zeros } from '../shared/profile-parts.ts';

/** One kind of record that a controller stores. */
export interface RecordKind {
  size: number;
  /** The position of the item's number in a record, such as the code of a key. Undefined for a single record. */
  itemAt?: number;
  /** The numbers of the items. The controller stores one record for each. */
  items: readonly number[];
  /** The first bytes of the record after a factory reset. The others are 0. */
  initialBytes(item: number): readonly number[];
}

const singleRecord = (size: number, ...bytes: number[]): RecordKind => ({
  size,
  items: [0],
  initialBytes: () => bytes,
});
const recordPerItem = (
  size: number,
  itemAt: number,
  items: readonly number[],
  initialBytes: RecordKind['initialBytes'],
) => ({ size, itemAt, items, initialBytes });
const range = (from: number, to: number): number[] =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);
/** The items of records for the left and the right stick or trigger, or for the two uses of the gyro. */
const PAIR = [0, 1];

/** The points of curves: an input and an output for each, in per cent. */
const THREE_POINTS = [30, 30, 50, 50, 70, 70];
const FIVE_POINTS = [10, 10, 32, 32, 55, 55, 77, 77, 100, 100];
const FULL_OUTPUT = [0, 100];
const littleEndian = (...values: number[]): number[] => values.flatMap((value) => [value & 255, value >> 8]);
const HOME = 0;
const PANEL = 4;
const ABXY = 5;
const BAYX = 6;
const DIM_BRIGHTNESS = 6;
const dimColours = [120, 0, 240, 59].flatMap((hue) => [...littleEndian(hue), 100, DIM_BRIGHTNESS]);
const colours: Readonly<Record<number, readonly number[]>> = {
  [HOME]: [0, 0, 0, 100],
  [PANEL]: [...littleEndian(240), 100, 50],
  [ABXY]: dimColours,
};

const FL1 = 36;
const FR1 = 37;
const CAMERA = 45;
const macro = (size: number, keys: readonly number[]) => recordPerItem(size, 0, keys, (key) => [key]);
const keyMapping = (keys: readonly number[]) =>
  recordPerItem(21, 7, keys, (key) => [0, 0, 0, 0, 0, 0, 0, key, 0, 0, 1, 1, 1, key]);
const lights = (...items: number[]) =>
  recordPerItem(17, 0, items, (light) => [light, ...(colours[light] ?? [0, 0, 0, DIM_BRIGHTNESS])]);
const trigger = (...tail: number[]) =>
  recordPerItem(16, 0, PAIR, (item) => [item, 0, 10, 20, 5, 0, ...THREE_POINTS, ...tail, ...FULL_OUTPUT]);
/** `cut` says whether the corners of the stick's range are cut off. The two builds store the opposite numbers for it. */
const stickCurve = (size: number, cut: number, points: readonly number[]) => {
  const curveBytes = [5, 0, ...points, 100, 100, ...FULL_OUTPUT];
  return recordPerItem(size, 0, PAIR, (stick) => [stick, 0, stick, 0, 0, 0, 0, 0, cut, 50, ...curveBytes]);
};

const VibrateLevel = singleRecord(6, 75, 75);
const LightParam = singleRecord(3, 50, 50, 3);

export const build1 = (macroSteps: number) => ({
  VibrateLevel,
  LightParam,
  LightColorHSV: lights(HOME, PANEL, ABXY, BAYX),
  KeyMappingHSV: keyMapping(range(0, CAMERA)),
  Macro: macro(16 * macroSteps, range(FL1, CAMERA - 1)),
  StickCurveHSV: stickCurve(22, 1, THREE_POINTS),
  StickMapping: recordPerItem(12, 0, PAIR, (stick) => [stick, 40, 40, 80, 0, 0, 0, 1]),
  TriggerParam: trigger(95, 100),
  DPadParam: singleRecord(6, 0, 0, 1),
  MotionSenseCurveHSV: singleRecord(20, ...zeros(7), 50, 0, 0, ...THREE_POINTS, 100, 100, ...FULL_OUTPUT),
  MotionSenseMapping: singleRecord(11, 40, 40, 0, 0, 0, 0, 0, 50, 50),
});

const DPadParam = singleRecord(4, 0, 0, 1);
const GamepadParam = singleRecord(3, ...littleEndian(10), 1);
const ReportRate = singleRecord(2, ...littleEndian(1000));
const keysOfBuild2 = {
  KeyMappingHSV: keyMapping([...range(0, 15), FL1, FR1, CAMERA]),
  Macro: macro(16 * 12, [FL1, FR1]),
};
const commonBuild2 = {
  ...keysOfBuild2,
  VibrateLevel,
  LightParam,
  DPadParam,
  GamepadParam,
  ReportRate,
  LightColorHSV: lights(HOME),
};

export const z8m2 = {
  ...commonBuild2,
  StickCurveHSV: stickCurve(22, 0, THREE_POINTS),
  TriggerParam: trigger(5, 0),
};

const gyroZ9XS = [0, 255, 0, 1, 50, 50, 0, 100, 0, 100, 0, 100];
export const z9xs = {
  ...commonBuild2,
  TriggerParam: trigger(95, 100),
  StickCurve: stickCurve(26, 0, FIVE_POINTS),
  GyroParam: recordPerItem(26, 0, PAIR, (use) => [use, ...gyroZ9XS, ...FIVE_POINTS]),
};

const perMille = (percents: readonly number[]): number[] =>
  littleEndian(...percents.map((percent) => 10 * percent));
const SOFT_CURVE = [17, 7, 33, 26, 55, 50, 77, 74, 93, 93];
const noTargets = Array.from({ length: 4 }, () => [1, 255]).flat();
const curveP6S = (deadzone: number, curvature: number, points: readonly number[]): number[] => [
  ...littleEndian(deadzone, 0, 0, 0),
  0,
  curvature,
  ...perMille(points),
];
const gyroP6S = [0, 255, 255, 255, 0, 1, ...noTargets, 50, 50, 50, 50, ...curveP6S(0, 50, FIVE_POINTS)];
const stickP6S = [50, ...noTargets, ...noTargets, 50, 50, ...curveP6S(100, 100, SOFT_CURVE)];

export const p6s = {
  GamepadParam,
  StandLight: singleRecord(6, 1, 255, 0, 0, 4, 2),
  ScreenThemeColor: singleRecord(4, 0, 0, 100, 100),
  ScreenBrightness: singleRecord(1, 50),
  ScreenSleepTime: singleRecord(4, ...littleEndian(600_000 & 0xffff, 600_000 >> 16)),
};

/** The records that each slot has separately. */
export const p6sSlot = {
  ...keysOfBuild2,
  VibrateLevel,
  DPadParam,
  ReportRate,
  TriggerParam: trigger(95, 100),
  KeyAdvanceMapping: recordPerItem(10, 0, [...range(0, 15), FL1, FR1], (key) => [key]),
  MotionAdvanceConfig: recordPerItem(52, 0, PAIR, (use) => [use, ...gyroP6S]),
  StickAdvanceConfig: recordPerItem(54, 0, PAIR, (stick) => [stick, stick, ...stickP6S]),
  ProfileName: singleRecord(33),
};
