import type { Macro, MacroStep } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { bigEndianWord, byte, record, type Field } from '../../drivers/encoding/fields.ts';
import { afterPrefix, flag } from './fields.ts';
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
/** Offsets within the bytes of a step. */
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

/** Whether the bytes at this offset are those of `hiddenMacro`. */
export const isHidden = (bytes: ArrayLike<number>, offset: number): boolean =>
  bytes[offset + INDEX_AT] === CLEAR && !isStep(bytes, offset);

/** Whether a step is stored at this offset. After the last step of a macro, there is none. */
export const isStep = (bytes: ArrayLike<number>, offset = 0): boolean => bytes[offset + KIND_AT] !== 0;

/** Converts a time to the unit in which it's stored. Throws if it's too long. */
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

/** One step of a macro. Each step also has the settings of the whole macro: what starts it, and how it repeats. */
const macroStep = (codes: CodeTable) =>
  afterPrefix(
    2,
    record({
      trigger: byte,
      cycle: flag,
      cycleTime: bigEndianWord,
      keys: mappedKeys(codes, 4),
      start: bigEndianWord,
      end: bigEndianWord,
    }),
  );

/** A macro with room for `maxSteps` steps, one after the other. Times are in milliseconds, and stored in units. */
export function macroField(
  { codes, unit, cycleUnit, clearsWithTrigger }: MacroRules,
  maxSteps: number,
): Field<Macro> {
  const stepField = macroStep(codes);
  const size = maxSteps * STEP_SIZE;
  return {
    size,
    read(bytes, offset) {
      const steps: ReturnType<typeof stepField.read>[] = [];
      for (let index = 0; index < maxSteps; index++) {
        const stepOffset = offset + index * STEP_SIZE;
        if (!isStep(bytes, stepOffset)) break;
        steps.push(stepField.read(bytes, stepOffset));
      }
      const { trigger, cycle, cycleTime } = stepField.read(bytes, offset);
      return {
        isPressToTrigger: trigger === HOLD,
        cycle,
        cycleTime: cycleTime * cycleUnit,
        steps: steps.map(({ keys: [key = 'NC'], start, end }, index) => {
          const nextStart = steps[index + 1]?.start ?? 0;
          return { key, hold: Math.max(end - start, 0) * unit, delay: Math.max(nextStart - start, 0) * unit };
        }),
      };
    },
    write(bytes, offset, { isPressToTrigger, cycle, cycleTime, steps }) {
      const end = offset + size;
      const trigger = isPressToTrigger ? HOLD : PRESS;
      let stepOffset = offset;
      for (const { key, start, hold } of withStarts(steps)) {
        if (stepOffset === end) break;
        stepField.write(bytes, stepOffset, {
          trigger,
          cycle,
          cycleTime: toUnits(cycleTime, cycleUnit),
          keys: [key],
          start: toUnits(start, unit),
          end: toUnits(start + hold, unit),
        });
        // A key that the controller doesn't know is stored as no step, and overwritten by the next one.
        if (isStep(bytes, stepOffset)) stepOffset += STEP_SIZE;
      }
      bytes.fill(0, stepOffset, end);
      const isEmpty = stepOffset === offset;
      if (isEmpty && clearsWithTrigger) bytes[offset + TRIGGER_AT] = trigger;
    },
  };
}

/**
 * Returns the records to send for the macro of a key: one that clears the old macro, and one for each step. `macro` has
 * the bytes that `macroField` writes, and `keyCode` is the code of the key that plays it.
 */
export function macroRecords(
  keyCode: number,
  macro: Uint8Array,
  { clearsWithTrigger }: MacroRules,
): Uint8Array[] {
  const clearingRecord = new Uint8Array(STEP_SIZE);
  clearingRecord.set([keyCode, CLEAR, clearsWithTrigger ? macro[TRIGGER_AT]! : 0]);
  const records = [clearingRecord];
  for (let offset = 0; offset < macro.length && isStep(macro, offset); offset += STEP_SIZE) {
    const stepRecord = macro.slice(offset, offset + STEP_SIZE);
    const stepIndex = offset / STEP_SIZE;
    stepRecord.set([keyCode, stepIndex]);
    records.push(stepRecord);
  }
  return records;
}
