/** How a controller stores the way from a movement to its output. */
export interface ResponseScale {
  /** Steps of a dead zone in one per cent. */
  deadzoneSteps: 1 | 10;
  /** Points of a curve that pages know, from its first to its last. */
  curvePoints: 3 | 5;
}

/** What both sides must know of a model alike. */
export interface ModelFacts {
  triggers: ResponseScale;
  sticks: ResponseScale;
  /** Of one key's macro. */
  macroSteps: number;
  /** What the controller takes for the start and the end of a macro's recording, and for one that is left. */
  recording?: { start: number; stop: number; leave: number };
  /** The polling rates of a controller that keeps them in hertz. */
  hertz?: readonly number[];
}

const coarse: ResponseScale = { deadzoneSteps: 1, curvePoints: 3 };
const fine: ResponseScale = { deadzoneSteps: 10, curvePoints: 3 };
const finest: ResponseScale = { deadzoneSteps: 10, curvePoints: 5 };

const recording = { start: 1, stop: 2, leave: 0 };

const older: ModelFacts = { triggers: coarse, sticks: coarse, macroSteps: 30, recording };
const newer: ModelFacts = { triggers: fine, sticks: finest, macroSteps: 32, recording };
/** Driven through the native library. */
const native: ModelFacts = { ...older, macroSteps: 12, recording: { start: 0, stop: 1, leave: 1 } };

const ownFacts = {
  V6: older,
  V7: { triggers: fine, sticks: fine, macroSteps: 32, recording },
  Z9CE: newer,
  H5ProCE: newer,
  Z9Pro: { ...native, recording: undefined },
  Z8MPro: { ...native, macroSteps: 32, recording },
  Z8M2: native,
  P6S: { ...native, sticks: finest, hertz: [250, 500, 1000] },
  Z9XS: {
    ...native,
    sticks: { deadzoneSteps: 1, curvePoints: 5 },
    hertz: [250, 500, 1000, 2000],
  },
  /** Only shows its input. */
  Z9Lite: { ...older, macroSteps: 0 },
} satisfies Record<string, ModelFacts>;

/** Models that are like another one wherever a table has no row of their own for them. */
const relatives = {
  Solvanta: 'V6',
  V7: 'H5ProCE',
  W4_8K: 'H5ProCE',
} as const satisfies Record<string, string>;
type Relatives = typeof relatives;

export type ModelName = keyof typeof ownFacts | keyof Relatives;
/** No controller is recognised as one of the others yet: they only have pages. */
export type KnownModel = Exclude<ModelName, 'V7' | 'Solvanta'>;

/** Whether a model is like one of these, or like one that is. */
type IsLike<One, Name> = One extends keyof Relatives
  ? Relatives[One] extends Name
    ? true
    : IsLike<Relatives[One], Name>
  : false;
/** Those of these models that need a row of their own. */
type Needed<Name extends ModelName> = {
  [One in Name]: IsLike<One, Name> extends true ? never : One;
}[Name];
export type RowsFor<Name extends ModelName, Row> = Readonly<Record<Needed<Name>, Row>> & {
  readonly [One in Name]?: Row;
};

/** A model's row among these, or that of the model it is like. */
export type RowOf<Rows, Name> = Name extends keyof Rows
  ? Rows[Name]
  : Name extends keyof Relatives
    ? RowOf<Rows, Relatives[Name]>
    : never;

/** A table for those models that have something. */
export function someRows<Row>(rows: { readonly [Name in ModelName]?: Row }): typeof rows {
  const rowOf = (name: ModelName): Row | undefined =>
    name in rows || !(name in relatives) ? rows[name] : rowOf(relatives[name as keyof Relatives]);
  const inherited = Object.keys(relatives).flatMap((name) => {
    const row = rowOf(name as ModelName);
    return row === undefined ? [] : [[name, row]];
  });
  return { ...rows, ...Object.fromEntries(inherited) };
}

/** A table with a row for each of these models. */
export const rowsFor = <Name extends ModelName, Row>(rows: RowsFor<Name, Row>) =>
  someRows<Row>(rows) as Readonly<Record<Name, Row>>;

/** Adds to each row what is known of its model elsewhere. A relative has a row of another model, but facts of its own. */
export const withFacts = <Rows extends { readonly [Name in ModelName]?: object }, Facts extends object>(
  rows: Rows,
  factsOf: (name: ModelName & keyof Rows) => Facts,
) =>
  Object.fromEntries(
    Object.entries(rows).map(([name, row]) => [name, { ...row, ...factsOf(name as ModelName & keyof Rows) }]),
  ) as { readonly [Name in keyof Rows]: Rows[Name] & Facts };

/** With what is known of each row's own members. */
export const models = { ...rowsFor<ModelName, ModelFacts>(ownFacts), ...ownFacts };
