import type { Macro, MacroStep } from '#common/records/profile.ts';
import type { CodeTable } from '../../drivers/encoding/code-table.ts';
import { byte, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { after, isOn } from './fields.ts';
import { mappedKeys } from './mapped-keys.ts';

export interface MacroRules {
  codes: CodeTable;
  /** How many milliseconds are counted as one: in the steps, and from one round to the next. */
  unit: number;
  cycleUnit: number;
  /** The record that clears a macro tells already how the next one is started. */
  clearsWithTrigger: boolean;
}

export const STEP_SIZE = 16;
const INDEX_AT = 1;
const TRIGGER_AT = 2;
const KIND_AT = 6;
const LONGEST = 0xffff;
const CLEAR = 255;
/** What starts a macro. */
const PRESS = 1;
const HOLD = 2;

/** Reads as one without steps, but is not the same: there may be some. */
export const hiddenMacro = (most: number): Uint8Array =>
  new Uint8Array(most * STEP_SIZE).with(INDEX_AT, CLEAR);

export const isHidden = (image: ArrayLike<number>, at: number): boolean =>
  image[at + INDEX_AT] === CLEAR && !isStep(image, at);

/** The first record without a kind of key is behind the last step. */
export const isStep = (image: ArrayLike<number>, at = 0): boolean => image[at + KIND_AT] !== 0;

function counted(milliseconds: number, unit: number): number {
  const count = Math.round(milliseconds / unit);
  if (count > LONGEST) throw new Error(`A macro can't be longer than ${(LONGEST * unit) / 1000} seconds`);
  return count;
}

/** A step's delay goes from its own start to that of the next one. */
function withStarts(steps: readonly MacroStep[]): (MacroStep & { start: number })[] {
  let next = 0;
  return steps.map((step) => {
    const start = next;
    next += step.delay;
    return { ...step, start };
  });
}

/** The records of a macro's steps, one after the other. */
export function macroField(
  { codes, unit, cycleUnit, clearsWithTrigger }: MacroRules,
  most: number,
): Field<Macro> {
  const entry = after(
    2,
    record({
      trigger: byte,
      cycle: isOn,
      cycleTime: word,
      keys: mappedKeys(codes, 4),
      start: word,
      end: word,
    }),
  );
  return {
    size: most * STEP_SIZE,
    read(image, at) {
      const entries = Array.from({ length: most }, (_, index) => at + index * STEP_SIZE);
      const end = entries.findIndex((place) => !isStep(image, place));
      const stored = entries.slice(0, end < 0 ? most : end).map((place) => entry.read(image, place));
      const { trigger, cycle, cycleTime } = entry.read(image, at);
      return {
        isPressToTrigger: trigger === HOLD,
        cycle,
        cycleTime: cycleTime * cycleUnit,
        steps: stored.map(({ keys: [key = 'NC'], start, end }, index) => ({
          key,
          hold: Math.max(end - start, 0) * unit,
          delay: Math.max((stored[index + 1]?.start ?? 0) - start, 0) * unit,
        })),
      };
    },
    write(image, at, { isPressToTrigger, cycle, cycleTime, steps }) {
      const end = at + most * STEP_SIZE;
      const trigger = isPressToTrigger ? HOLD : PRESS;
      let place = at;
      for (const { key, start, hold } of withStarts(steps)) {
        if (place === end) break;
        entry.write(image, place, {
          trigger,
          cycle,
          cycleTime: counted(cycleTime, cycleUnit),
          keys: [key],
          start: counted(start, unit),
          end: counted(start + hold, unit),
        });
        // A key that the controller doesn't know leaves its place to the next one.
        if (isStep(image, place)) place += STEP_SIZE;
      }
      image.fill(0, place, end);
      if (place === at && clearsWithTrigger) image[at + TRIGGER_AT] = trigger;
    },
  };
}

/** What is sent to store a macro: a record that clears the old one, and then its steps. */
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
