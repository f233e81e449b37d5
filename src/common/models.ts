/** How a model's profiles express the response of a stick or trigger: its dead zone and its curve. */
export interface ResponseScale {
  /** How many steps of a dead zone are one per cent. */
  deadzoneSteps: 1 | 10;
  /** How many points a curve has: all five, or only the inner three. */
  curvePoints: 3 | 5;
}

/** What both the main side and the page need to know about a model. */
export interface ModelFacts {
  triggers: ResponseScale;
  sticks: ResponseScale;
  /** The most steps that the macro of one key can have. */
  macroSteps: number;
  /** The states that tell the controller to start, finish or cancel the recording of a macro. */
  recording?: { start: number; stop: number; leave: number };
  /** The possible polling rates, for models whose profiles have them in hertz. */
  hertz?: readonly number[];
}

const coarse: ResponseScale = { deadzoneSteps: 1, curvePoints: 3 };
const fine: ResponseScale = { deadzoneSteps: 10, curvePoints: 3 };
const finest: ResponseScale = { deadzoneSteps: 10, curvePoints: 5 };

const recording = { start: 1, stop: 2, leave: 0 };

const olderModel: ModelFacts = { triggers: coarse, sticks: coarse, macroSteps: 30, recording };
const newerModel: ModelFacts = { triggers: fine, sticks: finest, macroSteps: 32, recording };
/** For models that are driven through a native library. */
const nativeModel: ModelFacts = {
  ...olderModel,
  macroSteps: 12,
  recording: { start: 0, stop: 1, leave: 1 },
};

/** The facts of all models that don't inherit them. */
const ownFacts = {
  V6: olderModel,
  V7: { triggers: fine, sticks: fine, macroSteps: 32, recording },
  Z9CE: newerModel,
  H5ProCE: newerModel,
  Z9Pro: { ...nativeModel, recording: undefined },
  Z8MPro: { ...nativeModel, macroSteps: 32, recording },
  Z8M2: nativeModel,
  P6S: { ...nativeModel, sticks: finest, hertz: [250, 500, 1000] },
  Z9XS: {
    ...nativeModel,
    sticks: { deadzoneSteps: 1, curvePoints: 5 },
    hertz: [250, 500, 1000, 2000],
  },
  /** The program can't change its settings, and only shows its input. */
  Z9Lite: { ...olderModel, macroSteps: 0 },
} satisfies Record<string, ModelFacts>;

/** Models that are like another one. In a table without a row for them, they inherit the row of that model. */
const relatives = {
  Solvanta: 'V6',
  V7: 'H5ProCE',
  W4_8K: 'H5ProCE',
} as const satisfies Record<string, string>;
type Relatives = typeof relatives;

export type ModelName = keyof typeof ownFacts | keyof Relatives;
/** The models that connected controllers can be recognised as. For the others, there are only pages so far. */
export type KnownModel = Exclude<ModelName, 'V7' | 'Solvanta'>;

/** Whether a model inherits from one of the listed models, directly or through others. */
type InheritsFrom<Model, Listed> = Model extends keyof Relatives
  ? Relatives[Model] extends Listed
    ? true
    : InheritsFrom<Relatives[Model], Listed>
  : false;
/** The listed models that can't inherit a row from another listed one. */
type ModelsWithOwnRow<Listed extends ModelName> = {
  [Model in Listed]: InheritsFrom<Model, Listed> extends true ? never : Model;
}[Listed];
/** The rows that a table for the listed models needs. Models that can inherit a row may also have their own. */
export type RowsFor<Listed extends ModelName, Row> = Readonly<Record<ModelsWithOwnRow<Listed>, Row>> & {
  readonly [Model in Listed]?: Row;
};

/** The type of a model's row, which can be inherited. */
export type RowOf<Rows, Model> = Model extends keyof Rows
  ? Rows[Model]
  : Model extends keyof Relatives
    ? RowOf<Rows, Relatives[Model]>
    : never;

/** Makes a table in which some models have a row, their own or an inherited one. */
export function someRows<Row>(rows: { readonly [Name in ModelName]?: Row }): typeof rows {
  const findRow = (name: ModelName): Row | undefined =>
    name in rows || !(name in relatives) ? rows[name] : findRow(relatives[name as keyof Relatives]);
  const rowsOfRelatives = Object.keys(relatives).flatMap((name) => {
    const row = findRow(name as ModelName);
    return row === undefined ? [] : [[name, row]];
  });
  return { ...rows, ...Object.fromEntries(rowsOfRelatives) };
}

/** Makes a table in which each of the listed models has a row, its own or an inherited one. */
export const rowsFor = <Listed extends ModelName, Row>(rows: RowsFor<Listed, Row>) =>
  someRows<Row>(rows) as Readonly<Record<Listed, Row>>;

/** Adds facts about its model to each row. A model with an inherited row still gets its own facts. */
export const withFacts = <Rows extends { readonly [Name in ModelName]?: object }, Facts extends object>(
  rows: Rows,
  factsOf: (name: ModelName & keyof Rows) => Facts,
) =>
  Object.fromEntries(
    Object.entries(rows).map(([name, row]) => [name, { ...row, ...factsOf(name as ModelName & keyof Rows) }]),
  ) as { readonly [Name in keyof Rows]: Rows[Name] & Facts };

/** The facts of each model. Spreading `ownFacts` again changes no value, but keeps the exact type of each row. */
export const models = { ...rowsFor<ModelName, ModelFacts>(ownFacts), ...ownFacts };
