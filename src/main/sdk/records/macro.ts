import type { Macro, MacroStep } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { bigEndianWord, byte, struct, type Field } from '../../drivers/encoding/fields.ts';
import { afterPrefix, flag } from './fields.ts';
import { NO_KEY } from './key-codes.ts';
import { mappedKeysField } from './mapped-keys.ts';

export interface MacroRules {
  codes: CodeTable;
  /** The unit of the steps' times, in milliseconds. */
  timeUnit: number;
  /** The unit of the time between two repetitions, in milliseconds. */
  cycleTimeUnit: number;
  /** Whether the record that clears the old macro also tells how the player starts the new one. */
  hasStartModeInClearingRecord: boolean;
}

/** The size of a macro's step, in bytes. */
export const STEP_SIZE = 16;
// Offsets within the bytes of a step:
const INDEX_AT = 1;
const START_MODE_AT = 2;
/** The kind of the step's key. 0 means that there is no step. */
const KIND_AT = 6;
const MAX_UNITS = 0xffff;
/** A record with this number in place of a step's index clears the whole macro. */
const CLEAR = 255;
/** How the player starts a macro: by pressing its key, or by holding it. */
const PRESS = 1;
const HOLD = 2;

/** Returns the bytes that stand for a macro that is hidden by a mapping. They read as a macro without steps. */
export function hiddenMacro(maxSteps: number): Uint8Array {
  return new Uint8Array(maxSteps * STEP_SIZE).with(INDEX_AT, CLEAR);
}

export function isHiddenMacro(bytes: ArrayLike<number>, offset: number): boolean {
  return bytes[offset + INDEX_AT] === CLEAR && !isStep(bytes, offset);
}

/** Whether these bytes are a step. False for the bytes behind the last step of a macro. */
export function isStep(bytes: ArrayLike<number>, offset = 0): boolean {
  return bytes[offset + KIND_AT] !== 0;
}

/** Converts a time into units of `unit` milliseconds. Throws if the time is too long to be stored. */
function toUnits(milliseconds: number, unit: number): number {
  const units = Math.round(milliseconds / unit);
  if (units > MAX_UNITS) throw new Error(`A macro can't be longer than ${(MAX_UNITS * unit) / 1000} seconds`);
  return units;
}

/** Adds the time from the macro's start until each step's key is pressed. `delay` is the time until the next step. */
function withPressTimes(steps: readonly MacroStep[]): (MacroStep & { pressTime: number })[] {
  let nextPressTime = 0;
  return steps.map((step) => {
    const pressTime = nextPressTime;
    nextPressTime += step.delay;
    return { ...step, pressTime };
  });
}

/**
 * A step of a macro: the keys to press, and when. The controller stores the settings of the whole macro in each step,
 * too: how it's started, whether it repeats (`cycle`), and the time between two repetitions (`cycleTime`).
 */
function macroStepField(codes: CodeTable) {
  const maxKeyBytes = 4;
  // The members are in the order in which the controller stores them.
  const step = struct({
    startMode: byte,
    cycle: flag,
    cycleTime: bigEndianWord,
    keys: mappedKeysField(codes, maxKeyBytes),
    pressTime: bigEndianWord,
    releaseTime: bigEndianWord,
  });
  // `macroRecords` sets the first two bytes: the code of the key that plays the macro, and the step's index.
  return afterPrefix(2, step);
}

/** A macro with room for `maxSteps` steps, which are stored one after the other. */
export function macroField(rules: MacroRules, maxSteps: number): Field<Macro> {
  const { codes, timeUnit, cycleTimeUnit, hasStartModeInClearingRecord } = rules;
  const stepField = macroStepField(codes);
  const size = maxSteps * STEP_SIZE;
  return {
    size,
    read(bytes, offset) {
      const storedSteps: ReturnType<typeof stepField.read>[] = [];
      for (let index = 0; index < maxSteps; index++) {
        const stepOffset = offset + index * STEP_SIZE;
        if (!isStep(bytes, stepOffset)) break;
        storedSteps.push(stepField.read(bytes, stepOffset));
      }
      const steps = storedSteps.map(({ keys: [key = NO_KEY], pressTime, releaseTime }, index): MacroStep => {
        const nextPressTime = storedSteps[index + 1]?.pressTime ?? pressTime;
        const hold = Math.max(releaseTime - pressTime, 0) * timeUnit;
        const delay = Math.max(nextPressTime - pressTime, 0) * timeUnit;
        return { key, hold, delay };
      });
      // The settings of the whole macro are read from the first step, or from its place if there are no steps.
      const { startMode, cycle, cycleTime } = stepField.read(bytes, offset);
      // In profiles, `isPressToTrigger` means a long press.
      return { isPressToTrigger: startMode === HOLD, cycle, cycleTime: cycleTime * cycleTimeUnit, steps };
    },
    write(bytes, offset, { isPressToTrigger, cycle, cycleTime, steps }) {
      const end = offset + size;
      const startMode = isPressToTrigger ? HOLD : PRESS;
      let stepOffset = offset;
      for (const { key, pressTime, hold } of withPressTimes(steps)) {
        if (stepOffset === end) break;
        stepField.write(bytes, stepOffset, {
          startMode,
          cycle,
          cycleTime: toUnits(cycleTime, cycleTimeUnit),
          keys: [key],
          pressTime: toUnits(pressTime, timeUnit),
          releaseTime: toUnits(pressTime + hold, timeUnit),
        });
        // If the controller doesn't know the key, the written bytes are no step, and the next step overwrites them.
        if (isStep(bytes, stepOffset)) stepOffset += STEP_SIZE;
      }
      bytes.fill(0, stepOffset, end);
      const hasNoSteps = stepOffset === offset;
      // Even for a macro without steps, `macroRecords` needs the start mode in the place of the first step.
      if (hasNoSteps && hasStartModeInClearingRecord) bytes[offset + START_MODE_AT] = startMode;
    },
  };
}

/** Returns a record that clears the key's old macro, and one for each step that `macroField` has written. */
export function macroRecords(
  keyCode: number,
  macroBytes: Uint8Array,
  { hasStartModeInClearingRecord }: MacroRules,
): Uint8Array[] {
  const startMode = hasStartModeInClearingRecord ? macroBytes[START_MODE_AT]! : 0;
  const clearingRecord = new Uint8Array(STEP_SIZE);
  clearingRecord.set([keyCode, CLEAR, startMode]);
  const records = [clearingRecord];
  for (let offset = 0; offset < macroBytes.length && isStep(macroBytes, offset); offset += STEP_SIZE) {
    const stepIndex = offset / STEP_SIZE;
    const stepRecord = macroBytes.slice(offset, offset + STEP_SIZE);
    // `macroField` leaves the first two bytes of each step free.
    stepRecord.set([keyCode, stepIndex]);
    records.push(stepRecord);
  }
  return records;
}
