import { isPlainObject } from '#common/plain-data.ts';
import type { Macro, MacroStep } from '#common/records/profile.ts';
import { getAlignedValue } from '#ui/core/utils/numbers.ts';
import { t } from '#ui/locales/i18n.ts';
import type { MacroModel, TimeRange } from './macro-models.ts';

// A macro is copied to the clipboard as a list of its steps in JSON. This list has no field for the loop, which repeats
// the macro. Instead, the delay of the last step is the pause between two repetitions, or 0 for a macro without a loop.

/** The longest hold time or delay in a pasted macro, in milliseconds. */
const MAX_TIME = 10_000;

/**
 * The last delay of a macro that repeats without a pause, as 0 means no loop. Older versions of the program round it
 * down, and paste the macro without its loop.
 */
const LOOP_WITHOUT_PAUSE = 0.5;

/**
 * The text that stands for a macro on the clipboard. The last delay is replaced by the pause of the loop, except on
 * models that only copy steps.
 */
export function macroText({ steps, cycle, cycleTime }: Macro, { copiesStepsOnly }: MacroModel): string {
  const copiedSteps = steps.map(({ key, hold, delay }) => ({ key, hold, delay }));
  const lastStep = copiedSteps.at(-1);
  const pauseBetweenLoops = cycleTime || LOOP_WITHOUT_PAUSE;
  if (lastStep && !copiesStepsOnly) lastStep.delay = cycle ? pauseBetweenLoops : 0;
  return JSON.stringify(copiedSteps);
}

/** Reads a JSON text. Returns undefined if the text isn't JSON. */
function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** A step in a pasted macro. Its fields have the right names, but can hold anything. */
type PastedStep = Record<keyof MacroStep, unknown>;

/** Whether a pasted value has exactly the three fields of a step. */
const isStep = (value: unknown): value is PastedStep =>
  isPlainObject(value) && Object.keys(value).toSorted().join() === 'delay,hold,key';

/** Converts a number, or a text that begins with a number, to a whole number. Returns NaN for any other value. */
const toWholeNumber = (value: unknown): number =>
  typeof value === 'number' ? Math.trunc(value) : Number.parseInt(String(value), 10);

/** Converts the fields of pasted steps. Times that aren't numbers become NaN, which `readMacro` refuses. */
function toSteps(pastedSteps: readonly PastedStep[]): MacroStep[] {
  const steps = pastedSteps.map(({ key, hold, delay }) => ({
    key: String(key),
    hold: toWholeNumber(hold),
    delay: toWholeNumber(delay),
  }));
  // No step follows the last one, so its delay may be something else than a number, such as null.
  const lastStep = steps.at(-1)!;
  if (Number.isNaN(lastStep.delay)) lastStep.delay = 0;
  return steps;
}

const isValidTime = (time: number): boolean => time >= 0 && time <= MAX_TIME;
const fitToRange = (value: number, { min, max, grid }: TimeRange): number =>
  getAlignedValue(value, grid, max, min);

/** Replaces each time by the nearest one that the controller can store. */
function withStorableTimes(steps: readonly MacroStep[], model: MacroModel): MacroStep[] {
  const ranges = model.rangesForPasting ?? model;
  return steps.map(({ key, hold, delay }) => ({
    key,
    hold: fitToRange(hold, ranges.hold),
    delay: fitToRange(delay, ranges.delay),
  }));
}

/** A macro that was pasted. It has no `cycle` and `cycleTime` on models that only copy steps. */
type PastedMacro = Pick<Macro, 'steps'> & Partial<Macro>;

/**
 * Reads a copied macro. Returns a message for the player if the text isn't a valid macro, or presses other keys than
 * `allowedKeys`.
 */
export function readMacro(
  text: string,
  allowedKeys: readonly string[],
  model: MacroModel,
): PastedMacro | string {
  const pastedSteps = parseJson(text);
  const isMacro = Array.isArray(pastedSteps) && pastedSteps.length > 0 && pastedSteps.every(isStep);
  if (!isMacro) return t('ImportProfileErrorFormat');
  const areKeysAllowed = pastedSteps.every(({ key }) => allowedKeys.includes(key as string));
  if (!areKeysAllowed) return t('ImportProfileErrorProductType');
  const stepsAsCopied = toSteps(pastedSteps);
  const areTimesValid = stepsAsCopied.every(({ hold, delay }) => isValidTime(hold) && isValidTime(delay));
  if (!areTimesValid) return `${t('PressDuration')}, ${t('StepInterval')} ≤ ${MAX_TIME} ms`;

  const steps = withStorableTimes(stepsAsCopied, model);
  if (model.copiesStepsOnly) return { steps };
  // In a copied macro, the last delay is the pause before the macro is repeated, or 0 if it isn't repeated.
  const pause = steps.at(-1)!.delay;
  // In `steps`, this delay is already rounded to 0.
  const isLoopWithoutPause = pastedSteps.at(-1)!.delay === LOOP_WITHOUT_PAUSE;
  return { steps, cycleTime: pause, cycle: pause > 0 || isLoopWithoutPause };
}
