/** How a model's profiles express the dead zone and the curve of a stick or trigger. */
export interface ResponseScale {
  /** The unit of dead zones: 1 for per cent, 10 for tenths of a per cent. */
  stepsPerPercent: 1 | 10;
  /** A curve has either all five points, or only the three between its ends. */
  curvePointCount: 3 | 5;
}

/** What differs between the models, as far as both the main side and the page need to know it. */
export interface ModelFacts {
  triggers: ResponseScale;
  sticks: ResponseScale;
  maxMacroSteps: number;
  /** The codes that start, stop and cancel a macro's recording. Undefined if the model can't record macros. */
  recordingCodes?: { start: number; stop: number; cancel: number };
  /** The polling rates that the player can choose. Undefined for models whose profiles don't have the rate in hertz. */
  pollingRates?: readonly number[];
}

const coarseScale: ResponseScale = { stepsPerPercent: 1, curvePointCount: 3 };
const fineScale: ResponseScale = { stepsPerPercent: 10, curvePointCount: 3 };
const finestScale: ResponseScale = { stepsPerPercent: 10, curvePointCount: 5 };

const recordingCodes = { start: 1, stop: 2, cancel: 0 };

const olderModel: ModelFacts = {
  triggers: coarseScale,
  sticks: coarseScale,
  maxMacroSteps: 30,
  recordingCodes,
};
const newerModel: ModelFacts = {
  triggers: fineScale,
  sticks: finestScale,
  maxMacroSteps: 32,
  recordingCodes,
};
/** What most models that use the native library have in common. */
const nativeModel: ModelFacts = {
  ...olderModel,
  maxMacroSteps: 12,
  // These models have no code for cancelling a recording, so the program stops it instead.
  recordingCodes: { start: 0, stop: 1, cancel: 1 },
};

/** The facts of each model. A model without a row here has those of its relative, which is named in `relatives`. */
const ownFacts = {
  V6: olderModel,
  V7: { triggers: fineScale, sticks: fineScale, maxMacroSteps: 32, recordingCodes },
  Z9CE: newerModel,
  H5ProCE: newerModel,
  Z9Pro: { ...nativeModel, recordingCodes: undefined },
  Z8MPro: { ...nativeModel, maxMacroSteps: 32, recordingCodes },
  Z8M2: nativeModel,
  P6S: { ...nativeModel, sticks: finestScale, pollingRates: [250, 500, 1000] },
  Z9XS: {
    ...nativeModel,
    sticks: { stepsPerPercent: 1, curvePointCount: 5 },
    pollingRates: [250, 500, 1000, 2000],
  },
  /** The program only shows the input of a Z9Lite. It can't change settings, such as macros. */
  Z9Lite: { ...olderModel, maxMacroSteps: 0 },
} satisfies Record<string, ModelFacts>;

/** Models that resemble another model, their relative. Where a table has no row for them, the relative's row counts. */
const relatives = {
  Solvanta: 'V6',
  V7: 'H5ProCE',
  W4_8K: 'H5ProCE',
} as const satisfies Record<string, string>;
type Relatives = typeof relatives;

export type ModelName = keyof typeof ownFacts | keyof Relatives;
/** The models that the program recognises when they are connected. V7 and Solvanta have pages, but no driver yet. */
export type KnownModel = Exclude<ModelName, 'V7' | 'Solvanta'>;

/** True if the model has a listed relative. The relative of its relative also counts, and so on. */
type InheritsFrom<Model, Listed> = Model extends keyof Relatives
  ? Relatives[Model] extends Listed
    ? true
    : InheritsFrom<Relatives[Model], Listed>
  : false;
/** The listed models that need a row of their own, as none of their relatives is listed. */
type ModelsWithOwnRow<Listed extends ModelName> = {
  [Model in Listed]: InheritsFrom<Model, Listed> extends true ? never : Model;
}[Listed];
/** A table for the listed models. Rows of models that have a listed relative are optional. */
export type ModelRows<Listed extends ModelName, Row> = Readonly<Record<ModelsWithOwnRow<Listed>, Row>> & {
  readonly [Model in Listed]?: Row;
};

/** The type of a model's row in a table, or of the relative's row if the model has none. */
export type RowOf<Rows, Model> = Model extends keyof Rows
  ? Rows[Model]
  : Model extends keyof Relatives
    ? RowOf<Rows, Relatives[Model]>
    : never;

/** Returns a model's row. If there is none, returns that of its relative, or of the relative's relative. */
function ownOrRelativeRow<Row>(
  rows: { readonly [Name in ModelName]?: Row },
  name: ModelName,
): Row | undefined {
  if (name in rows) return rows[name];
  if (!(name in relatives)) return undefined;
  return ownOrRelativeRow(rows, relatives[name as keyof Relatives]);
}

/** Completes a table: each model without a row gets the row of its relative, the similar model in `relatives`. */
export function withRowsOfRelatives<Row>(rows: { readonly [Name in ModelName]?: Row }): typeof rows {
  const table: { [Name in ModelName]?: Row } = { ...rows };
  const modelsWithRelative = Object.keys(relatives) as (keyof Relatives)[];
  for (const name of modelsWithRelative) {
    const row = ownOrRelativeRow(rows, name);
    if (row !== undefined) table[name] = row;
  }
  return table;
}

/**
 * Makes a table with a row for each listed model. Rows that come from a relative can be left out: `modelTableFor<'V6' |
 * 'Solvanta', Row>({ V6: row })` is complete, as V6 is the relative of Solvanta.
 */
export const modelTableFor = <Listed extends ModelName, Row>(rows: ModelRows<Listed, Row>) =>
  withRowsOfRelatives<Row>(rows) as Readonly<Record<Listed, Row>>;

/**
 * Adds to the row of each model what `factsOf` returns for the model. Models that share the row of a relative can thus
 * still differ, for example in the scale of their sticks.
 */
export function addModelFacts<Rows extends { readonly [Name in ModelName]?: object }, Facts extends object>(
  rows: Rows,
  factsOf: (name: ModelName & keyof Rows) => Facts,
): { readonly [Name in keyof Rows]: Rows[Name] & Facts } {
  const rowsWithFacts = Object.entries(rows).map(([name, row]) => {
    const facts = factsOf(name as ModelName & keyof Rows);
    return [name, { ...row, ...facts }];
  });
  return Object.fromEntries(rowsWithFacts) as { readonly [Name in keyof Rows]: Rows[Name] & Facts };
}

/** The facts of all models. Spreading `ownFacts` again changes no value, but keeps the exact type of each row. */
export const modelFacts = { ...modelTableFor<ModelName, ModelFacts>(ownFacts), ...ownFacts };
