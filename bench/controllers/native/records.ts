/** One kind of record that a controller keeps. */
export interface RecordKind {
  size: number;
  /** Where a record tells which one it is, and which there are. Others are the only one. */
  at?: number;
  items: readonly number[];
  /** As it comes from the factory; the rest is 0. */
  fresh(item: number): readonly number[];
}

const only = (size: number, ...fresh: number[]): RecordKind => ({ size, items: [0], fresh: () => fresh });
const several = (size: number, at: number, items: readonly number[], fresh: RecordKind['fresh']) => ({
  size,
  at,
  items,
  fresh,
});
const range = (from: number, to: number): number[] =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);
const PAIR = [0, 1];

const THREE_POINTS = [30, 30, 50, 50, 70, 70];
const FIVE_POINTS = [10, 10, 32, 32, 55, 55, 77, 77, 100, 100];
const STRAIGHT = [0, 100];
const words = (...values: number[]): number[] => values.flatMap((value) => [value & 255, value >> 8]);
const HOME = 0;
const PANEL = 4;
const ABXY = 5;
const BAYX = 6;
const DIM = 6;
const dimColours = [120, 0, 240, 59].flatMap((hue) => [...words(hue), 100, DIM]);
const colours: Readonly<Record<number, readonly number[]>> = {
  [HOME]: [0, 0, 0, 100],
  [PANEL]: [...words(240), 100, 50],
  [ABXY]: dimColours,
};

const FL1 = 36;
const FR1 = 37;
const CAMERA = 45;
const macro = (size: number, keys: readonly number[]) => several(size, 0, keys, (key) => [key]);
const keyMapping = (keys: readonly number[]) =>
  several(21, 7, keys, (key) => [0, 0, 0, 0, 0, 0, 0, key, 0, 0, 1, 1, 1, key]);
const lights = (...items: number[]) =>
  several(17, 0, items, (light) => [light, ...(colours[light] ?? [0, 0, 0, DIM])]);
const trigger = (...end: number[]) =>
  several(16, 0, PAIR, (item) => [item, 0, 10, 20, 5, 0, ...THREE_POINTS, ...end, ...STRAIGHT]);
/** The builds disagree on how it is stored whether the corners of a stick are cut off. */
const stickCurve = (size: number, cut: number, points: readonly number[]) => {
  const way = [5, 0, ...points, 100, 100, ...STRAIGHT];
  return several(size, 0, PAIR, (stick) => [stick, 0, stick, 0, 0, 0, 0, 0, cut, 50, ...way]);
};

const VibrateLevel = only(6, 75, 75);
const LightParam = only(3, 50, 50, 3);

export const build1 = (macroSteps: number) => ({
  VibrateLevel,
  LightParam,
  LightColorHSV: lights(HOME, PANEL, ABXY, BAYX),
  KeyMappingHSV: keyMapping(range(0, CAMERA)),
  Macro: macro(16 * macroSteps, range(FL1, CAMERA - 1)),
  StickCurveHSV: stickCurve(22, 1, THREE_POINTS),
  StickMapping: several(12, 0, PAIR, (stick) => [stick, 40, 40, 80, 0, 0, 0, 1]),
  TriggerParam: trigger(95, 100),
  DPadParam: only(6, 0, 0, 1),
  MotionSenseCurveHSV: only(20, 0, 0, 0, 0, 0, 0, 0, 50, 0, 0, ...THREE_POINTS, 100, 100, ...STRAIGHT),
  MotionSenseMapping: only(11, 40, 40, 0, 0, 0, 0, 0, 50, 50),
});

const DPadParam = only(4, 0, 0, 1);
const GamepadParam = only(3, ...words(10), 1);
const ReportRate = only(2, ...words(1000));
const keysOfBuild2 = {
  KeyMappingHSV: keyMapping([...range(0, 15), FL1, FR1, CAMERA]),
  Macro: macro(16 * 12, [FL1, FR1]),
};
const plain = {
  ...keysOfBuild2,
  VibrateLevel,
  LightParam,
  DPadParam,
  GamepadParam,
  ReportRate,
  LightColorHSV: lights(HOME),
};

export const z8m2 = { ...plain, StickCurveHSV: stickCurve(22, 0, THREE_POINTS), TriggerParam: trigger(5, 0) };

const gyroZ9XS = [0, 255, 0, 1, 50, 50, 0, 100, 0, 100, 0, 100];
export const z9xs = {
  ...plain,
  TriggerParam: trigger(95, 100),
  StickCurve: stickCurve(26, 0, FIVE_POINTS),
  GyroParam: several(26, 0, PAIR, (use) => [use, ...gyroZ9XS, ...FIVE_POINTS]),
};

const tenths = (percents: readonly number[]): number[] => words(...percents.map((percent) => 10 * percent));
const SOFT = [17, 7, 33, 26, 55, 50, 77, 74, 93, 93];
const nowhere = Array.from({ length: 4 }, () => [1, 255]).flat();
const wayP6S = (begin: number, curvature: number, points: readonly number[]): number[] => [
  ...words(begin, 0, 0, 0),
  0,
  curvature,
  ...tenths(points),
];
const gyroP6S = [0, 255, 255, 255, 0, 1, ...nowhere, 50, 50, 50, 50, ...wayP6S(0, 50, FIVE_POINTS)];
const stickP6S = [50, ...nowhere, ...nowhere, 50, 50, ...wayP6S(100, 100, SOFT)];

export const p6s = {
  GamepadParam,
  StandLight: only(6, 1, 255, 0, 0, 4, 2),
  ScreenThemeColor: only(4, 0, 0, 100, 100),
  ScreenBrightness: only(1, 50),
  ScreenSleepTime: only(4, ...words(600_000 & 0xffff, 600_000 >> 16)),
};

/** What each slot has of its own. */
export const p6sSlot = {
  ...keysOfBuild2,
  VibrateLevel,
  DPadParam,
  ReportRate,
  TriggerParam: trigger(95, 100),
  KeyAdvanceMapping: several(10, 0, [...range(0, 15), FL1, FR1], (key) => [key]),
  MotionAdvanceConfig: several(52, 0, PAIR, (use) => [use, ...gyroP6S]),
  StickAdvanceConfig: several(54, 0, PAIR, (stick) => [stick, stick, ...stickP6S]),
  ProfileName: only(33),
};
