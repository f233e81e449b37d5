import { modelFacts, modelTableFor, type ModelFacts, type ModelName } from '#common/models.ts';

/** The values that a time in a macro can have, in milliseconds. */
export interface TimeRange {
  min: number;
  max: number;
  /** By how much an arrow key or the mouse wheel changes the time. */
  arrowStep: number;
  /** The controller can only store multiples of this number. */
  grid: number;
}

interface MacroRules {
  /** The time from the start of a step to the start of the next one. */
  delay: TimeRange;
  hold: TimeRange;
  /** The time from the last step to the first step of the next repetition. */
  loop: TimeRange;
  /** The times that a pasted macro can have, for models on which the player can't enter all of them. */
  rangesForPasting?: { delay: TimeRange; hold: TimeRange };
  /** The hold time and the delay of a new step, in milliseconds. */
  defaultTime: number;
  /** Gives a new step the times of the last step, instead of `defaultTime`. */
  copiesLastTimes?: boolean;
  /** The latest possible end of the last step, in milliseconds from the start of the macro. */
  latestEnd?: number;
  /** The directions of sticks that a step can press. Unused if the catalogue of models lists all keys for macros. */
  stickKeys: readonly string[];
  /** The diagonals of sticks. A macro stores each of them as two steps, which press these two directions together. */
  diagonals?: Readonly<Record<string, readonly [string, string]>>;
  /** Keys that the player can't choose for a step, but that a pasted macro can press. */
  extraPasteableKeys?: readonly string[];
  /** Whether copied macros only have their steps, and don't tell whether the macro is repeated. */
  copiesStepsOnly?: boolean;
}

export interface MacroModel extends MacroRules, Pick<ModelFacts, 'recordingCodes'> {
  mostSteps: number;
}

const timesUpTo = (max: number, limits: Pick<TimeRange, 'arrowStep'> & Partial<TimeRange>): TimeRange => ({
  min: 0,
  max,
  grid: 1,
  ...limits,
});
const anyTime = timesUpTo(10_000, { arrowStep: 100 });

const directions = ['Up', 'Down', 'Left', 'Right'];
const diagonals = ['UpLeft', 'UpRight', 'DownLeft', 'DownRight'];
const sticks = ['InnerLStick', 'InnerRStick'];
/** Combines each stick with each direction. The results, such as "InnerLStickUp", are used like names of keys. */
const stickKeysFor = (stickNames: readonly string[], directionNames: readonly string[]): string[] =>
  stickNames.flatMap((stick) => directionNames.map((direction) => stick + direction));
/** Most models name the directions of sticks "LSLeft", "LSRight" and so on. */
const usualStickKeys = stickKeysFor(['LS', 'RS'], ['Left', 'Right', 'Up', 'Under']);

const usualRules: MacroRules = {
  delay: anyTime,
  hold: timesUpTo(10_000, { arrowStep: 100, min: 10 }),
  loop: timesUpTo(10_000, { arrowStep: 10 }),
  rangesForPasting: { delay: anyTime, hold: anyTime },
  defaultTime: 100,
  stickKeys: usualStickKeys,
};

/** Some controllers store the end of each step in 16 bits, in milliseconds from the start of the macro. */
const LATEST_END = 0xffff;
const extraPasteableKeys = ['FL1', ...usualStickKeys];

const Z9Pro: MacroRules = {
  delay: timesUpTo(3000, { arrowStep: 100 }),
  hold: timesUpTo(5000, { arrowStep: 100, min: 10 }),
  loop: timesUpTo(1000, { arrowStep: 10 }),
  rangesForPasting: { delay: anyTime, hold: anyTime },
  defaultTime: 100,
  latestEnd: LATEST_END,
  stickKeys: stickKeysFor(sticks, directions),
  extraPasteableKeys,
  copiesStepsOnly: true,
};

/** Splits the name of a diagonal: "InnerLStickUpLeft" becomes "InnerLStickUp" and "InnerLStickLeft". */
function splitDiagonal(name: string): [string, string] {
  const [stick, vertical, horizontal] = name.split(/(?=Up|Down|Left|Right)/);
  return [`${stick}${vertical}`, `${stick}${horizontal}`];
}

const multiplesOf8 = timesUpTo(10_000, { arrowStep: 104, grid: 8 });
const Z8MPro: MacroRules = {
  delay: multiplesOf8,
  hold: multiplesOf8,
  loop: multiplesOf8,
  defaultTime: 104,
  copiesLastTimes: true,
  stickKeys: stickKeysFor(sticks, [...directions, ...diagonals]),
  diagonals: Object.fromEntries(stickKeysFor(sticks, diagonals).map((name) => [name, splitDiagonal(name)])),
  extraPasteableKeys,
};

const multiplesOf4 = timesUpTo(10_000, { arrowStep: 100, grid: 4 });
const Z8M2: MacroRules = {
  delay: multiplesOf4,
  hold: timesUpTo(10_000, { arrowStep: 100, min: 4, grid: 4 }),
  loop: timesUpTo(10_000, { arrowStep: 100, grid: 10 }),
  rangesForPasting: { delay: multiplesOf4, hold: timesUpTo(10_000, { arrowStep: 100, min: 4 }) },
  defaultTime: 100,
  latestEnd: LATEST_END,
  stickKeys: Z8MPro.stickKeys,
  extraPasteableKeys,
};

const rules = modelTableFor<ModelName, MacroRules>({
  V6: usualRules,
  Z9CE: usualRules,
  H5ProCE: usualRules,
  Z9Lite: usualRules,
  Z9Pro,
  Z8MPro,
  Z8M2,
  P6S: Z8M2,
  Z9XS: Z8M2,
});

export const macroModelOf = (model: ModelName): MacroModel => ({
  ...rules[model],
  mostSteps: modelFacts[model].maxMacroSteps,
  recordingCodes: modelFacts[model].recordingCodes,
});
