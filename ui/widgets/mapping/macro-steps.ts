import type { MacroStep } from '#common/records/profile.ts';
import { t } from '#ui/locales/i18n.ts';
import type { MacroModel } from './macro-models.ts';

/** A row in the list of steps. Two steps that press a diagonal together are shown as one row. */
export interface MacroRow extends MacroStep {
  /** The index of the row's first step, and the number of its steps. */
  from: number;
  count: 1 | 2;
}

type Diagonals = NonNullable<MacroModel['diagonals']>;

const diagonalOf = (diagonals: Diagonals, keys: readonly string[]): string | undefined =>
  Object.keys(diagonals).find((name) => diagonals[name]!.every((key) => keys.includes(key)));

function rowAt(steps: readonly MacroStep[], from: number, diagonals: Diagonals): MacroRow {
  const [first, second] = [steps[from]!, steps[from + 1]];
  const arePressedTogether = second && first.delay === 0 && first.hold === second.hold;
  const diagonal = arePressedTogether && diagonalOf(diagonals, [first.key, second.key]);
  return diagonal ? { ...second, key: diagonal, from, count: 2 } : { ...first, from, count: 1 };
}

export function rowsOf(steps: readonly MacroStep[], { diagonals = {} }: MacroModel): MacroRow[] {
  const rows: MacroRow[] = [];
  for (let from = 0; from < steps.length; from += rows.at(-1)!.count)
    rows.push(rowAt(steps, from, diagonals));
  return rows;
}

/** The steps that a row stands for: two if its key is a diagonal. */
function stepsOf({ key, hold, delay }: MacroStep, { diagonals }: MacroModel): MacroStep[] {
  const directions = diagonals?.[key];
  if (!directions) return [{ key, hold, delay }];
  const [first, second] = directions;
  return [
    { key: first, hold, delay: 0 },
    { key: second, hold, delay },
  ];
}

/** Returns the steps with changes to one row. */
export const withRow = (
  steps: readonly MacroStep[],
  row: MacroRow,
  changes: Partial<MacroStep>,
  model: MacroModel,
): MacroStep[] => steps.toSpliced(row.from, row.count, ...stepsOf({ ...row, ...changes }, model));

export const withoutRow = (steps: readonly MacroStep[], { from, count }: MacroRow): MacroStep[] =>
  steps.toSpliced(from, count);

/** Returns the steps with a new one at the end. The step before gets a delay, so that the two don't start together. */
export function withNewStep(steps: readonly MacroStep[], key: string, model: MacroModel): MacroStep[] {
  const { defaultTime } = model;
  const oldSteps = steps.map((step, index) =>
    index === steps.length - 1 ? { ...step, delay: step.delay || defaultTime } : step,
  );
  const copiedStep = model.repeatsLast ? oldSteps.at(-1) : undefined;
  const { hold, delay } = copiedStep ?? { hold: defaultTime, delay: defaultTime };
  return [...oldSteps, ...stepsOf({ key, hold, delay }, model)];
}

/** A message that says why the controller can't store these steps. Undefined if it can. */
export function objectionTo(
  steps: readonly MacroStep[],
  { mostSteps, latestEnd = Infinity }: MacroModel,
): string | undefined {
  if (steps.length > mostSteps) return t('MacroStepLimitation', [steps.length, mostSteps]);
  let start = 0;
  for (const { hold, delay } of steps) {
    if (start + hold > latestEnd) return `${t('StepInterval')} + ${t('PressDuration')} ≤ ${latestEnd} ms`;
    start += delay;
  }
  return undefined;
}
