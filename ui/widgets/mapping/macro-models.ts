import { models, rowsFor, type ModelFacts, type ModelName } from '#common/models.ts';

/** The range of a time that the player can set, in milliseconds. */
export interface TimeRange {
  min: number;
  max: number;
  /** By how much an arrow key or the wheel changes the time. */
  step: number;
  /** The controller only stores multiples of this. */
  grid: number;
}

interface MacroRules {
  /** From the start of a step to the start of the next one. */
  delay: TimeRange;
  /** How long a step holds its key. */
  hold: TimeRange;
  /** From the last step to the first one, if the macro is repeated. */
  loop: TimeRange;
  /** The ranges for pasted macros, if they differ. */
  pasted?: { delay: TimeRange; hold: TimeRange };
  /** The hold time and the delay of a new step, in milliseconds. */
  defaultTime: number;
  /** A new step copies the times of the last step instead. */
  repeatsLast?: boolean;
  /** The latest time at which a step can end, in milliseconds from the start of the macro. */
  latestEnd?: number;
  /** The directions of the sticks that a step can press, unless the catalogue lists all keys for macros. */
  stickKeys: readonly string[];
  /** Diagonal directions, each with the two directions that are pressed together for it. */
  diagonals?: Readonly<Record<string, readonly [string, string]>>;
  /** Further keys that can only be used by pasting a macro. */
  pastedKeys?: readonly string[];
  /** Copied macros don't contain the loop. */
  copiesStepsOnly?: boolean;
}

/** What the macros of a model can contain. */
export interface MacroModel extends MacroRules, Pick<ModelFacts, 'recording'> {
  mostSteps: number;
}

const timesUpTo = (max: number, step: number, min = 0, grid = 1): TimeRange => ({ min, max, step, grid });
const anyTime = timesUpTo(10_000, 100);

const directions = ['Up', 'Down', 'Left', 'Right'];
const diagonals = ['UpLeft', 'UpRight', 'DownLeft', 'DownRight'];
const sticks = ['InnerLStick', 'InnerRStick'];
const stickKeysFor = (directionNames: readonly string[], stickNames = sticks): string[] =>
  stickNames.flatMap((stick) => directionNames.map((direction) => stick + direction));
/** Most controllers have these names for the directions of their sticks. */
const usualStickKeys = stickKeysFor(['Left', 'Right', 'Up', 'Under'], ['LS', 'RS']);

const generic: MacroRules = {
  delay: anyTime,
  hold: timesUpTo(10_000, 100, 10),
  loop: timesUpTo(10_000, 10),
  pasted: { delay: anyTime, hold: anyTime },
  defaultTime: 100,
  stickKeys: usualStickKeys,
};

/** The native library counts the time from the start of a macro only up to this, in milliseconds. */
const LATEST_END = 0xffff;
const pastedKeys = ['FL1', ...usualStickKeys];

const Z9Pro: MacroRules = {
  delay: timesUpTo(3000, 100),
  hold: timesUpTo(5000, 100, 10),
  loop: timesUpTo(1000, 10),
  pasted: { delay: anyTime, hold: anyTime },
  defaultTime: 100,
  latestEnd: LATEST_END,
  stickKeys: stickKeysFor(directions),
  pastedKeys,
  copiesStepsOnly: true,
};

/** Splits "InnerLStickUpLeft" into "InnerLStickUp" and "InnerLStickLeft". */
function splitDiagonal(name: string): [string, string] {
  const [stick, vertical, horizontal] = name.split(/(?=Up|Down|Left|Right)/);
  return [`${stick}${vertical}`, `${stick}${horizontal}`];
}

const inEights = timesUpTo(10_000, 104, 0, 8);
const Z8MPro: MacroRules = {
  delay: inEights,
  hold: inEights,
  loop: inEights,
  defaultTime: 104,
  repeatsLast: true,
  stickKeys: stickKeysFor([...directions, ...diagonals]),
  diagonals: Object.fromEntries(stickKeysFor(diagonals).map((name) => [name, splitDiagonal(name)])),
  pastedKeys,
};

const inFours = timesUpTo(10_000, 100, 0, 4);
const newer: MacroRules = {
  delay: inFours,
  hold: timesUpTo(10_000, 100, 4, 4),
  loop: timesUpTo(10_000, 100, 0, 10),
  pasted: { delay: inFours, hold: timesUpTo(10_000, 100, 4) },
  defaultTime: 100,
  latestEnd: LATEST_END,
  stickKeys: Z8MPro.stickKeys,
  pastedKeys,
};

const rules = rowsFor<ModelName, MacroRules>({
  V6: generic,
  Z9CE: generic,
  H5ProCE: generic,
  Z9Lite: generic,
  Z9Pro,
  Z8MPro,
  Z8M2: newer,
  P6S: newer,
  Z9XS: newer,
});

export const macroModelOf = (model: ModelName): MacroModel => ({
  ...rules[model],
  mostSteps: models[model].macroSteps,
  recording: models[model].recording,
});
