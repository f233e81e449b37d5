import type { MacroStep } from '#common/records/profile.ts';
import { t } from '#ui/locales/i18n.ts';
import type { MacroModel } from './macro-models.ts';

/**
 * A row in the list of a macro's steps. Usually, this is one step, but a diagonal of a stick is stored as two steps,
 * such as up and left.
 */
export interface MacroRow extends MacroStep {
  /** The index of the row's first step in the macro. */
  firstIndex: number;
  stepCount: 1 | 2;
}

type Diagonals = NonNullable<MacroModel['diagonals']>;

/** The name of the diagonal that these keys make up together. Undefined if there is none. */
const diagonalOf = (diagonals: Diagonals, keys: readonly string[]): string | undefined =>
  Object.keys(diagonals).find((name) => diagonals[name]!.every((direction) => keys.includes(direction)));

/** The row that begins with the step at `firstIndex`. It also has the next step if the two make up a diagonal. */
function rowAt(steps: readonly MacroStep[], firstIndex: number, diagonals: Diagonals): MacroRow {
  const [first, second] = [steps[firstIndex]!, steps[firstIndex + 1]];
  // With a delay of 0, the second step starts together with the first one.
  const arePressedTogether = second && first.delay === 0 && first.hold === second.hold;
  const diagonal = arePressedTogether && diagonalOf(diagonals, [first.key, second.key]);
  if (!diagonal) return { ...first, firstIndex, stepCount: 1 };
  // The delay of the second step is the time until the next row.
  return { ...second, key: diagonal, firstIndex, stepCount: 2 };
}

/** The rows in which a macro's steps are shown. The two steps of a diagonal share a row. */
export function rowsOf(steps: readonly MacroStep[], { diagonals = {} }: MacroModel): MacroRow[] {
  const rows: MacroRow[] = [];
  let nextIndex = 0;
  while (nextIndex < steps.length) {
    const row = rowAt(steps, nextIndex, diagonals);
    rows.push(row);
    nextIndex += row.stepCount;
  }
  return rows;
}

/** The steps that press a key: two for a diagonal of a stick, and one for any other key. */
function stepsFor({ key, hold, delay }: MacroStep, { diagonals }: MacroModel): MacroStep[] {
  const directions = diagonals?.[key];
  if (!directions) return [{ key, hold, delay }];
  const [first, second] = directions;
  return [
    // Without a delay, the second direction is pressed together with the first one.
    { key: first, hold, delay: 0 },
    { key: second, hold, delay },
  ];
}

export const withRow = (
  steps: readonly MacroStep[],
  row: MacroRow,
  changes: Partial<MacroStep>,
  model: MacroModel,
): MacroStep[] => steps.toSpliced(row.firstIndex, row.stepCount, ...stepsFor({ ...row, ...changes }, model));

export const withoutRow = (steps: readonly MacroStep[], { firstIndex, stepCount }: MacroRow): MacroStep[] =>
  steps.toSpliced(firstIndex, stepCount);

/** Adds a step for this key at the end, or two steps for a diagonal of a stick. */
export function withNewStep(steps: readonly MacroStep[], key: string, model: MacroModel): MacroStep[] {
  const defaultTimes = { hold: model.defaultTime, delay: model.defaultTime };
  const lastStep = steps.at(-1);
  if (!lastStep) return stepsFor({ key, ...defaultTimes }, model);
  // The last step often has no delay, as no step followed. Without a delay, the new step would start at the same time.
  const lastStepWithDelay = { ...lastStep, delay: lastStep.delay || model.defaultTime };
  const { hold, delay } = model.copiesLastTimes ? lastStepWithDelay : defaultTimes;
  const newSteps = stepsFor({ key, hold, delay }, model);
  return [...steps.with(-1, lastStepWithDelay), ...newSteps];
}

/** Returns a message for the player if the controller can't store these steps, and undefined if it can. */
export function objectionTo(
  steps: readonly MacroStep[],
  { mostSteps, latestEnd = Infinity }: MacroModel,
): string | undefined {
  if (steps.length > mostSteps) return t('MacroStepLimitation', [steps.length, mostSteps]);
  let stepStart = 0;
  for (const { hold, delay } of steps) {
    const stepEnd = stepStart + hold;
    if (stepEnd > latestEnd) return `${t('StepInterval')} + ${t('PressDuration')} ≤ ${latestEnd} ms`;
    // The delay counts from the start of a step, so the next step can start before this one ends.
    stepStart += delay;
  }
  return undefined;
}
