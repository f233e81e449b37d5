import { lowByteFirst } from '../bytes.ts';
import { zeros } from '../shared/profile-parts.ts';

/** A kind of records. Some kinds have only one record, others have one for each item, such as for each key. */
export interface RecordKind {
  size: number;
  /** The position of the item's number in the record. By default, 0. */
  itemAt?: number;
  /** The items that have a record, such as the codes of keys. [0] if there is only one record. */
  items: readonly number[];
  /** The first bytes after a factory reset. The others are 0. */
  initialBytes(item: number): readonly number[];
}

/** Kinds of records by their names, which are also in those of the native library's functions. */
type RecordKinds = Readonly<Record<string, RecordKind>>;

/** A kind with only one record. If `initialBytes` is shorter than the record, the other bytes are 0. */
const singleRecord = (size: number, initialBytes: readonly number[] = []): RecordKind => ({
  size,
  items: [0],
  initialBytes: () => initialBytes,
});
/** `inclusiveRange(2, 5)` is [2, 3, 4, 5]. */
const inclusiveRange = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);
/** The items of a pair: the left and the right stick or trigger, or the two uses of the gyro. */
const PAIR = [0, 1];
/** A kind with a record for each item of a pair. `initialBytes` returns the whole record. */
const recordPair = (initialBytes: (item: number) => number[]): RecordKind => ({
  size: initialBytes(0).length,
  items: PAIR,
  initialBytes,
});

/** The inputs and outputs of curves that are straight lines, in per cent. */
const THREE_POINTS = [30, 30, 50, 50, 70, 70];
const FIVE_POINTS = [10, 10, 32, 32, 55, 55, 77, 77, 100, 100];
const CURVE_TYPE = 0;
/** The type of a curve, and its curvature in per cent. */
const CURVE_SHAPE = [CURVE_TYPE, 100];
/** Dead zones at the beginning and the end of the travel: their inner limit, and the output there, in per cent. */
const DEADZONE_START = [5, 0];
const NO_DEADZONE_START = [0, 0];
const NO_DEADZONE_END = [100, 100];
const TRIGGER_DEADZONE_END = [95, 100];

const HOME = 0;
const PANEL = 4;
const ABXY = 5;
const BAYX = 6;
/** In per cent. */
const DIM_BRIGHTNESS = 6;
/** The colours of four keys, each with two bytes for the hue, and then saturation and brightness in per cent. */
const keyColours = [120, 0, 240, 59].flatMap((hue) => [...lowByteFirst(hue), 100, DIM_BRIGHTNESS]);
const DIM_WHITE = [0, 0, 0, DIM_BRIGHTNESS];
/** The colours of single lights, by their numbers. All other lights are dim white. */
const colours: Readonly<Record<number, readonly number[]>> = {
  [HOME]: [0, 0, 0, 100],
  [PANEL]: [...lowByteFirst(240), 100, 50],
  [ABXY]: keyColours,
};

const FL1 = 36;
const FR1 = 37;
const CAMERA = 45;
/** All controllers have these keys, which can't play macros. */
const SIMPLE_KEYS = inclusiveRange(0, 15);
/** Stands in place of a key's code if there is no key. */
const NO_KEY = 255;
/** A mapping begins with this if its targets are on the controller, and not on a keyboard or a mouse. */
export const CONTROLLER_KEYS = 1;
const NO_TURBO = [0, 1];
/** Where the record KeyMappingHSV has the mapping: the kind of the targets, their number, and their codes. */
export const MAPPING_AT = 11;

export const MACRO_STEP_LENGTH = 16;
/** Empty macros with room for `maxSteps` steps. */
const macros = (maxSteps: number, keys: readonly number[]): RecordKind => ({
  size: maxSteps * MACRO_STEP_LENGTH,
  items: keys,
  initialBytes: (key) => [key],
});
/** The mappings of keys. After a factory reset, each key is mapped to itself. */
const keyMappings = (keys: readonly number[]): RecordKind => {
  /** The program doesn't use the first bytes of these records. */
  const unusedBytes = zeros(7);
  const noToggling = 0;
  const targetCount = 1;
  return {
    // There is room for more targets.
    size: 21,
    itemAt: unusedBytes.length,
    items: keys,
    initialBytes: (key) => [...unusedBytes, key, noToggling, ...NO_TURBO, CONTROLLER_KEYS, targetCount, key],
  };
};
const lightColours = (...lights: number[]): RecordKind => ({
  size: 17,
  items: lights,
  initialBytes: (light) => [light, ...(colours[light] ?? DIM_WHITE)],
});

/** The hair trigger is off (0). Its range follows, in per cent of the travel. */
const HAIR_TRIGGER = [0, 10, 20];
/** The responses of both triggers. `deadzoneEnd` is what the model stores for the dead zone at the travel's end. */
const triggerResponses = (deadzoneEnd: readonly number[]): RecordKind =>
  recordPair((trigger) => [
    trigger,
    ...HAIR_TRIGGER,
    ...DEADZONE_START,
    ...THREE_POINTS,
    ...deadzoneEnd,
    ...CURVE_SHAPE,
  ]);

/** The builds store different numbers if the range of a stick is a circle, and not a square. */
const CIRCULAR_RANGE_BUILD1 = 1;
const CIRCULAR_RANGE_BUILD2 = 0;
/** In per cent. */
const AXIS_RATIO = 50;

/** The responses of both sticks. `points` are those of the curve. */
const stickResponses = (circularRange: number, points: readonly number[]): RecordKind =>
  recordPair((stick) => {
    /** Real controllers have these bytes, too, but the program doesn't use them. */
    const unusedBytes = [0, stick, ...zeros(5)];
    return [
      stick,
      ...unusedBytes,
      circularRange,
      AXIS_RATIO,
      ...DEADZONE_START,
      ...points,
      ...NO_DEADZONE_END,
      ...CURVE_SHAPE,
    ];
  });

/** The strengths of both motors, in per cent. */
const VibrateLevel = singleRecord(6, [75, 75]);
/** The brightness and the speed of the lights, in per cent, and the number of their effect. */
const LightParam = singleRecord(3, [50, 50, 3]);
/** The D-pad has eight directions (0), and isn't swapped with a stick (0). The layout of the keys is ABXY (1). */
const D_PAD_SETTINGS = [0, 0, 1];

/** The bytes that tell what a stick controls: after a factory reset, itself. */
function stickMapping(stick: number): number[] {
  const wheelAngleAndRanges = [40, 40, 80];
  const invertedAxes = zeros(2);
  /** What the stick controls. This number stands for the stick itself. */
  const controlledOutput = 0;
  const isInUse = 1;
  return [stick, ...wheelAngleAndRanges, ...invertedAxes, controlledOutput, isInUse];
}

const WHEEL_ANGLE_AND_RANGE = [40, 40];
/** The last of these bytes says when the gyro is active: never. */
const GYRO_OFF = zeros(5);
/** The sensitivity of both axes, in per cent. */
const GYRO_SENSITIVITY = [50, 50];

/** The keys of build 1, and those of them that can play macros. */
const ALL_KEYS = inclusiveRange(0, CAMERA);
const MACRO_KEYS = inclusiveRange(FL1, CAMERA - 1);

export const recordsOfBuild1 = ({ maxMacroSteps }: { maxMacroSteps: number }): RecordKinds => ({
  VibrateLevel,
  LightParam,
  LightColorHSV: lightColours(HOME, PANEL, ABXY, BAYX),
  KeyMappingHSV: keyMappings(ALL_KEYS),
  Macro: macros(maxMacroSteps, MACRO_KEYS),
  StickCurveHSV: stickResponses(CIRCULAR_RANGE_BUILD1, THREE_POINTS),
  StickMapping: { size: 12, items: PAIR, initialBytes: stickMapping },
  TriggerParam: triggerResponses(TRIGGER_DEADZONE_END),
  /** While a macro is being recorded, the sixth byte is the key that gets it. Otherwise, it's 0. */
  DPadParam: singleRecord(6, D_PAD_SETTINGS),
  MotionSenseCurveHSV: singleRecord(20, [
    ...zeros(7),
    AXIS_RATIO,
    ...NO_DEADZONE_START,
    ...THREE_POINTS,
    ...NO_DEADZONE_END,
    ...CURVE_SHAPE,
  ]),
  MotionSenseMapping: singleRecord(11, [...WHEEL_ANGLE_AND_RANGE, ...GYRO_OFF, ...GYRO_SENSITIVITY]),
});

const DPadParam = singleRecord(4, D_PAD_SETTINGS);
/** The controller falls asleep after 10 minutes. The last byte tells that it falls asleep at all (1). */
const GamepadParam = singleRecord(3, [...lowByteFirst(10), 1]);
/** In input reports a second. */
const ReportRate = singleRecord(2, lowByteFirst(1000));
const keysOfBuild2: RecordKinds = {
  KeyMappingHSV: keyMappings([...SIMPLE_KEYS, FL1, FR1, CAMERA]),
  Macro: macros(12, [FL1, FR1]),
};
/** The records that the Z8M2 and the Z9XS have in common. */
const commonBuild2: RecordKinds = {
  ...keysOfBuild2,
  VibrateLevel,
  LightParam,
  DPadParam,
  GamepadParam,
  ReportRate,
  LightColorHSV: lightColours(HOME),
};

export const recordsOfZ8M2: RecordKinds = {
  ...commonBuild2,
  StickCurveHSV: stickResponses(CIRCULAR_RANGE_BUILD2, THREE_POINTS),
  // The Z8M2 stores how far both values of the dead zone are from 100 %.
  TriggerParam: triggerResponses(TRIGGER_DEADZONE_END.map((percent) => 100 - percent)),
};

/** The gyro's mode: off. */
const OFF = 0;
/** The rotation that the gyro follows. */
const YAW = 0;
/** What the gyro moves if the player turns it on. */
const RIGHT_STICK = 1;
/** The settings of what the gyro moves, in per cent. */
const MOUSE_SPEED = 50;
const STICK_SPEED = 50;
const WHEEL_DIAGONALS = 50;

const gyroZ9XS = [
  ...[OFF, NO_KEY, YAW, RIGHT_STICK, MOUSE_SPEED, AXIS_RATIO],
  // There are no dead zones.
  ...[0, 100, 0, 100],
  ...CURVE_SHAPE,
  ...FIVE_POINTS,
];
export const recordsOfZ9XS: RecordKinds = {
  ...commonBuild2,
  TriggerParam: triggerResponses(TRIGGER_DEADZONE_END),
  StickCurve: stickResponses(CIRCULAR_RANGE_BUILD2, FIVE_POINTS),
  GyroParam: { size: 26, items: PAIR, initialBytes: (use) => [use, ...gyroZ9XS] },
};

/** Converts per cent to per mille, with two bytes for each number. */
const perMilleBytes = (percents: readonly number[]): number[] =>
  percents.flatMap((percent) => lowByteFirst(10 * percent));
/** The points of a stick's curve, each with its input and its output in per cent. */
const STICK_POINTS_P6S = [
  [17, 7],
  [33, 26],
  [55, 50],
  [77, 74],
  [93, 93],
].flat();
/** The four directions of a wheel press no key of the controller. */
const noWheelKeys = Array.from({ length: 4 }, () => [CONTROLLER_KEYS, NO_KEY]).flat();

interface ResponseP6S {
  /** The dead zone at the centre. All numbers of a response are in per cent. */
  deadzone: number;
  curvature: number;
  points: readonly number[];
}

/** The response of a stick or the gyro. */
const responseP6S = ({ deadzone, curvature, points }: ResponseP6S): number[] => {
  // The dead zone at the end, and the outputs at the limits of both dead zones.
  const otherLimits = [0, 0, 0];
  return [...perMilleBytes([deadzone, ...otherLimits]), CURVE_TYPE, curvature, ...perMilleBytes(points)];
};
const gyroP6S = [
  ...[OFF, NO_KEY, NO_KEY, NO_KEY, YAW, RIGHT_STICK],
  ...noWheelKeys,
  ...[STICK_SPEED, MOUSE_SPEED, WHEEL_DIAGONALS, AXIS_RATIO],
  ...responseP6S({ deadzone: 0, curvature: 50, points: FIVE_POINTS }),
];
const stickP6S = [
  WHEEL_DIAGONALS,
  // A wheel has keys for its edge, and others for its directions.
  ...noWheelKeys,
  ...noWheelKeys,
  MOUSE_SPEED,
  AXIS_RATIO,
  ...responseP6S({ deadzone: 10, curvature: 100, points: STICK_POINTS_P6S }),
];

/** The records that a P6S has once for all slots. */
export const recordsOfP6S: RecordKinds = {
  GamepadParam,
  /** The mode of the stand's light, its colour in red, green and blue, its brightness and its speed. */
  StandLight: singleRecord(6, [1, 255, 0, 0, 4, 2]),
  /** Hue (two bytes), saturation and brightness. */
  ScreenThemeColor: singleRecord(4, [0, 0, 100, 100]),
  ScreenBrightness: singleRecord(1, [50]),
  /** In ms. */
  ScreenSleepTime: singleRecord(4, [...lowByteFirst(600_000 & 0xffff), ...lowByteFirst(600_000 >> 16)]),
};

/** The records that each slot of a P6S has. */
export const slotRecordsOfP6S: RecordKinds = {
  ...keysOfBuild2,
  VibrateLevel,
  DPadParam,
  ReportRate,
  TriggerParam: triggerResponses(TRIGGER_DEADZONE_END),
  /** After a factory reset, a key has no targets, and so acts as itself. */
  KeyAdvanceMapping: { size: 10, items: [...SIMPLE_KEYS, FL1, FR1], initialBytes: (key) => [key] },
  MotionAdvanceConfig: { size: 52, items: PAIR, initialBytes: (use) => [use, ...gyroP6S] },
  /** The second number tells which stick this stick controls: itself. */
  StickAdvanceConfig: { size: 54, items: PAIR, initialBytes: (stick) => [stick, stick, ...stickP6S] },
  ProfileName: singleRecord(33),
};
