import { isRecord } from '#common/plain-data.ts';
import type { Macro, MacroStep } from '#common/records/profile.ts';
import { getAlignedValue } from '#ui/core/utils/numbers.ts';
import { t } from '#ui/locales/i18n.ts';
import type { MacroModel, TimeRange } from './macro-models.ts';

/** Of any pasted time, in milliseconds. */
const LONGEST = 10_000;

/** In place of 0, which stands for no loop. As a whole number, which is all that older versions read, it is 0, too. */
const LOOP_WITHOUT_PAUSE = 0.5;

/** For the clipboard. The last delay is that of the loop. */
export function macroText({ steps, cycle, cycleTime }: Macro, { copiesStepsOnly }: MacroModel): string {
  const loop = cycle ? cycleTime || LOOP_WITHOUT_PAUSE : 0;
  return JSON.stringify(
    steps.map(({ key, hold, delay }, index) => {
      const isLast = index === steps.length - 1 && !copiesStepsOnly;
      return { key, hold, delay: isLast ? loop : delay };
    }),
  );
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

const isStep = (value: unknown): value is Record<keyof MacroStep, unknown> =>
  isRecord(value) && Object.keys(value).toSorted().join() === 'delay,hold,key';

/** Also from a text that begins with one. */
const wholeNumber = (value: unknown): number =>
  typeof value === 'number' ? Math.trunc(value) : Number.parseInt(String(value), 10);
const isTime = (value: number): boolean => value >= 0 && value <= LONGEST;
const fitting = (value: number, { min, max, grid }: TimeRange): number =>
  getAlignedValue(value, grid, max, min);

type Pasted = Pick<Macro, 'steps'> & Partial<Macro>;

/** What a copied text changes in a macro, or why it can't. The keys are those that it may press. */
export function readMacro(text: string, keys: readonly string[], model: MacroModel): Pasted | string {
  const found = parsed(text);
  if (!Array.isArray(found) || !found.length || !found.every(isStep)) return t('ImportProfileErrorFormat');
  if (!found.every(({ key }) => keys.includes(key as string))) return t('ImportProfileErrorProductType');
  const times = found.map(({ hold, delay }, index) => {
    const next = wholeNumber(delay);
    return { hold: wholeNumber(hold), delay: index === found.length - 1 ? next || 0 : next };
  });
  if (!times.every(({ hold, delay }) => isTime(hold) && isTime(delay)))
    return `${t('PressDuration')}, ${t('StepInterval')} ≤ ${LONGEST} ms`;

  const ranges = model.pasted ?? model;
  const steps = times.map(({ hold, delay }, index) => ({
    key: found[index]!.key as string,
    hold: fitting(hold, ranges.hold),
    delay: fitting(delay, ranges.delay),
  }));
  const cycleTime = steps.at(-1)!.delay;
  const cycle = cycleTime > 0 || found.at(-1)!.delay === LOOP_WITHOUT_PAUSE;
  return model.copiesStepsOnly ? { steps } : { steps, cycleTime, cycle };
}
