import { isRecord } from '#common/plain-data.ts';
import type { Macro, MacroStep } from '#common/records/profile.ts';
import { getAlignedValue } from '#ui/core/utils/numbers.ts';
import { t } from '#ui/locales/i18n.ts';
import type { MacroModel, TimeRange } from './macro-models.ts';

/** The longest time that a pasted macro can contain, in milliseconds. */
const MAX_TIME = 10_000;

/**
 * Stands for a loop without a pause in copied macros, where 0 means no loop. Older versions round this down, and so
 * read it as no loop.
 */
const LOOP_WITHOUT_PAUSE = 0.5;

/** The text of a macro for the clipboard. The last step's delay is the pause of the loop. */
export function macroText({ steps, cycle, cycleTime }: Macro, { copiesStepsOnly }: MacroModel): string {
  const loop = cycle ? cycleTime || LOOP_WITHOUT_PAUSE : 0;
  return JSON.stringify(
    steps.map(({ key, hold, delay }, index) => {
      const isLast = index === steps.length - 1 && !copiesStepsOnly;
      return { key, hold, delay: isLast ? loop : delay };
    }),
  );
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

const isStep = (value: unknown): value is Record<keyof MacroStep, unknown> =>
  isRecord(value) && Object.keys(value).toSorted().join() === 'delay,hold,key';

/** Also reads text that begins with a number. */
const wholeNumber = (value: unknown): number =>
  typeof value === 'number' ? Math.trunc(value) : Number.parseInt(String(value), 10);
const isTime = (value: number): boolean => value >= 0 && value <= MAX_TIME;
const fitToRange = (value: number, { min, max, grid }: TimeRange): number =>
  getAlignedValue(value, grid, max, min);

type PastedMacro = Pick<Macro, 'steps'> & Partial<Macro>;

/**
 * Reads a pasted macro, which may only press these keys. Returns the changes to the current macro, or a message that
 * says why the text can't be used.
 */
export function readMacro(text: string, keys: readonly string[], model: MacroModel): PastedMacro | string {
  const pastedSteps = parseJson(text);
  if (!Array.isArray(pastedSteps) || !pastedSteps.length || !pastedSteps.every(isStep))
    return t('ImportProfileErrorFormat');
  if (!pastedSteps.every(({ key }) => keys.includes(key as string)))
    return t('ImportProfileErrorProductType');
  const times = pastedSteps.map(({ hold, delay }, index) => {
    const isLast = index === pastedSteps.length - 1;
    // The last delay can be null, which means that there is no loop.
    return { hold: wholeNumber(hold), delay: isLast ? wholeNumber(delay) || 0 : wholeNumber(delay) };
  });
  if (!times.every(({ hold, delay }) => isTime(hold) && isTime(delay)))
    return `${t('PressDuration')}, ${t('StepInterval')} ≤ ${MAX_TIME} ms`;

  const ranges = model.pasted ?? model;
  const steps = times.map(({ hold, delay }, index) => ({
    key: pastedSteps[index]!.key as string,
    hold: fitToRange(hold, ranges.hold),
    delay: fitToRange(delay, ranges.delay),
  }));
  const cycleTime = steps.at(-1)!.delay;
  const cycle = cycleTime > 0 || pastedSteps.at(-1)!.delay === LOOP_WITHOUT_PAUSE;
  return model.copiesStepsOnly ? { steps } : { steps, cycleTime, cycle };
}
