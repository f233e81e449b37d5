import { models, rowsFor, type ModelFacts, type ModelName } from '#common/models.ts';

/** Times that can be set, in milliseconds. */
export interface TimeRange {
  min: number;
  max: number;
  /** Of arrows and wheel. */
  step: number;
  /** The controller stores multiples of it. */
  grid: number;
}

interface MacroRules {
  /** From one step to the next, of a step, and from the last one to the first. */
  delay: TimeRange;
  hold: TimeRange;
  loop: TimeRange;
  /** Where pasted times may be others. */
  pasted?: { delay: TimeRange; hold: TimeRange };
  /** Of the first step, and between two. */
  usualTime: number;
  /** A new step takes as long as the last one. */
  repeatsLast?: boolean;
  /** The latest end of a step. */
  longest?: number;
  /** The directions of the sticks, where the catalogue has no list of its own. */
  stickKeys: readonly string[];
  /** Directions that are pressed as two at once. */
  diagonals?: Readonly<Record<string, readonly [string, string]>>;
  /** Keys that only come with a pasted macro. */
  pastedKeys?: readonly string[];
  /** The loop is no part of a copied macro. */
  copiesStepsOnly?: boolean;
}

/** What a model's macros can be. */
export interface MacroModel extends MacroRules, Pick<ModelFacts, 'recording'> {
  mostSteps: number;
}

const upTo = (max: number, step: number, min = 0, grid = 1): TimeRange => ({ min, max, step, grid });
const anyTime = upTo(10_000, 100);

const directions = ['Up', 'Down', 'Left', 'Right'];
const diagonals = ['UpLeft', 'UpRight', 'DownLeft', 'DownRight'];
const sticks = ['InnerLStick', 'InnerRStick'];
const ofSticks = (names: readonly string[], of = sticks): string[] =>
  of.flatMap((stick) => names.map((name) => stick + name));
/** How other controllers call the directions of their sticks. */
const outer = ofSticks(['Left', 'Right', 'Up', 'Under'], ['LS', 'RS']);

const generic: MacroRules = {
  delay: anyTime,
  hold: upTo(10_000, 100, 10),
  loop: upTo(10_000, 10),
  pasted: { delay: anyTime, hold: anyTime },
  usualTime: 100,
  stickKeys: outer,
};

/** The native library counts up to it, from the beginning of a macro. */
const LONGEST = 0xffff;
const pastedKeys = ['FL1', ...outer];

const Z9Pro: MacroRules = {
  delay: upTo(3000, 100),
  hold: upTo(5000, 100, 10),
  loop: upTo(1000, 10),
  pasted: { delay: anyTime, hold: anyTime },
  usualTime: 100,
  longest: LONGEST,
  stickKeys: ofSticks(directions),
  pastedKeys,
  copiesStepsOnly: true,
};

const inEights = upTo(10_000, 104, 0, 8);
const Z8MPro: MacroRules = {
  delay: inEights,
  hold: inEights,
  loop: inEights,
  usualTime: 104,
  repeatsLast: true,
  stickKeys: ofSticks([...directions, ...diagonals]),
  diagonals: Object.fromEntries(
    ofSticks(diagonals).map((name) => {
      const [stick, up, side] = name.split(/(?=Up|Down|Left|Right)/);
      return [name, [`${stick}${up}`, `${stick}${side}`]];
    }),
  ),
  pastedKeys,
};

const inFours = upTo(10_000, 100, 0, 4);
const newer: MacroRules = {
  delay: inFours,
  hold: upTo(10_000, 100, 4, 4),
  loop: upTo(10_000, 100, 0, 10),
  pasted: { delay: inFours, hold: upTo(10_000, 100, 4) },
  usualTime: 100,
  longest: LONGEST,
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
