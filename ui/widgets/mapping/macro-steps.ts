import type { MacroStep } from '#common/records/profile.ts';
import { t } from '#ui/locales/i18n.ts';
import type { MacroModel } from './macro-models.ts';

/** A step as it is shown. Two that press a diagonal together are one. */
export interface MacroRow extends MacroStep {
  /** Its place among the steps, and how many they are. */
  from: number;
  count: 1 | 2;
}

type Diagonals = NonNullable<MacroModel['diagonals']>;

const diagonalOf = (diagonals: Diagonals, keys: readonly string[]): string | undefined =>
  Object.keys(diagonals).find((name) => diagonals[name]!.every((key) => keys.includes(key)));

function rowAt(steps: readonly MacroStep[], from: number, diagonals: Diagonals): MacroRow {
  const [one, two] = [steps[from]!, steps[from + 1]];
  const isTogether = two && one.delay === 0 && one.hold === two.hold;
  const key = isTogether && diagonalOf(diagonals, [one.key, two.key]);
  return key ? { ...two, key, from, count: 2 } : { ...one, from, count: 1 };
}

export function rowsOf(steps: readonly MacroStep[], { diagonals = {} }: MacroModel): MacroRow[] {
  const rows: MacroRow[] = [];
  for (let from = 0; from < steps.length; from += rows.at(-1)!.count)
    rows.push(rowAt(steps, from, diagonals));
  return rows;
}

function stepsOf({ key, hold, delay }: MacroStep, { diagonals }: MacroModel): MacroStep[] {
  const [one = key, two] = diagonals?.[key] ?? [];
  const last = { key: two ?? one, hold, delay };
  return two ? [{ key: one, hold, delay: 0 }, last] : [last];
}

/** The steps with changes in one row. */
export const withRow = (
  steps: readonly MacroStep[],
  row: MacroRow,
  changes: Partial<MacroStep>,
  model: MacroModel,
): MacroStep[] => steps.toSpliced(row.from, row.count, ...stepsOf({ ...row, ...changes }, model));

export const withoutRow = (steps: readonly MacroStep[], { from, count }: MacroRow): MacroStep[] =>
  steps.toSpliced(from, count);

/** The step that was the last one gets a pause, so that the new one does not begin with it. */
export function withNewStep(steps: readonly MacroStep[], key: string, model: MacroModel): MacroStep[] {
  const time = model.usualTime;
  const before = steps.map((step, index) =>
    index === steps.length - 1 ? { ...step, delay: step.delay || time } : step,
  );
  const { hold, delay } = (model.repeatsLast && before.at(-1)) || { hold: time, delay: time };
  return [...before, ...stepsOf({ key, hold, delay }, model)];
}

/** Why the controller can't store these steps. */
export function objectionTo(
  steps: readonly MacroStep[],
  { mostSteps, longest = Infinity }: MacroModel,
): string | undefined {
  if (steps.length > mostSteps) return t('MacroStepLimitation', [steps.length, mostSteps]);
  let start = 0;
  for (const { hold, delay } of steps) {
    if (start + hold > longest) return `${t('StepInterval')} + ${t('PressDuration')} ≤ ${longest} ms`;
    start += delay;
  }
  return undefined;
}
