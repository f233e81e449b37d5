import type { Macro, MacroStep } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { flag, skip } from './fields.ts';
import { mappedKeys } from './mapped-keys.ts';

/** How a model stores its macros. */
export interface MacroRules {
  codes: CodeTable;
  /** The unit of the steps' times, in milliseconds. */
  unit: number;
  /** The unit of the time between two repetitions, in milliseconds. */
  cycleUnit: number;
  /** The record that clears the old macro also contains what starts the new one. */
  clearsWithTrigger: boolean;
}

/** Each step of a macro is stored in this many bytes. */
export const STEP_SIZE = 16;
const INDEX_AT = 1;
const TRIGGER_AT = 2;
/** The kind of the step's key. 0 means that there is no step. */
const KIND_AT = 6;
/** The highest time that can be stored, in units. */
const MAX_TIME = 0xffff;
/** Stands in place of a step's index in the record that clears a macro. */
const CLEAR = 255;
/** What starts a macro. */
const PRESS = 1;
const HOLD = 2;

/**
 * Stands for a macro that can't be read, as a mapping hides it. It reads as a macro without steps, but the controller
 * may store some.
 */
export const hiddenMacro = (maxSteps: number): Uint8Array =>
  new Uint8Array(maxSteps * STEP_SIZE).with(INDEX_AT, CLEAR);

export const isHidden = (image: ArrayLike<number>, at: number): boolean =>
  image[at + INDEX_AT] === CLEAR && !isStep(image, at);

/** False for the first record after the last step. */
export const isStep = (image: ArrayLike<number>, at = 0): boolean => image[at + KIND_AT] !== 0;

function toUnits(milliseconds: number, unit: number): number {
  const units = Math.round(milliseconds / unit);
  if (units > MAX_TIME) throw new Error(`A macro can't be longer than ${(MAX_TIME * unit) / 1000} seconds`);
  return units;
}

/** Adds when each step starts. Its delay is the time from its own start to that of the next step. */
function withStarts(steps: readonly MacroStep[]): (MacroStep & { start: number })[] {
  let nextStart = 0;
  return steps.map((step) => {
    const start = nextStart;
    nextStart += step.delay;
    return { ...step, start };
  });
}

/** A macro with room for `maxSteps` steps, one after the other. */
export function macroField(
  { codes, unit, cycleUnit, clearsWithTrigger }: MacroRules,
  maxSteps: number,
): Field<Macro> {
  const stepField = skip(
    2,
    record({
      trigger: byte,
      cycle: flag,
      cycleTime: word,
      keys: mappedKeys(codes, 4),
      start: word,
      end: word,
    }),
  );
  return {
    size: maxSteps * STEP_SIZE,
    read(image, at) {
      const stepPositions = Array.from({ length: maxSteps }, (_, index) => at + index * STEP_SIZE);
      const firstUnused = stepPositions.findIndex((position) => !isStep(image, position));
      const stepCount = firstUnused < 0 ? maxSteps : firstUnused;
      const steps = stepPositions.slice(0, stepCount).map((position) => stepField.read(image, position));
      const { trigger, cycle, cycleTime } = stepField.read(image, at);
      return {
        isPressToTrigger: trigger === HOLD,
        cycle,
        cycleTime: cycleTime * cycleUnit,
        steps: steps.map(({ keys: [key = 'NC'], start, end }, index) => ({
          key,
          hold: Math.max(end - start, 0) * unit,
          delay: Math.max((steps[index + 1]?.start ?? 0) - start, 0) * unit,
        })),
      };
    },
    write(image, at, { isPressToTrigger, cycle, cycleTime, steps }) {
      const end = at + maxSteps * STEP_SIZE;
      const trigger = isPressToTrigger ? HOLD : PRESS;
      let position = at;
      for (const { key, start, hold } of withStarts(steps)) {
        if (position === end) break;
        stepField.write(image, position, {
          trigger,
          cycle,
          cycleTime: toUnits(cycleTime, cycleUnit),
          keys: [key],
          start: toUnits(start, unit),
          end: toUnits(start + hold, unit),
        });
        // A key that the controller doesn't know is stored as no step, and overwritten by the next one.
        if (isStep(image, position)) position += STEP_SIZE;
      }
      image.fill(0, position, end);
      if (position === at && clearsWithTrigger) image[at + TRIGGER_AT] = trigger;
    },
  };
}

/** Returns the records that store a macro: one that clears the old macro, and one for each step. */
export function macroRecords(
  key: number,
  image: Uint8Array,
  { clearsWithTrigger }: MacroRules,
): Uint8Array[] {
  const clearing = new Uint8Array(STEP_SIZE);
  clearing.set([key, CLEAR, clearsWithTrigger ? image[TRIGGER_AT]! : 0]);
  const records = [clearing];
  for (let at = 0; at < image.length && isStep(image, at); at += STEP_SIZE) {
    const step = image.slice(at, at + STEP_SIZE);
    step.set([key, at / STEP_SIZE]);
    records.push(step);
  }
  return records;
}
