import { describeMapping } from '#common/key-mapping.ts';
import type { HairTrigger, KeyMapping, KeyProfile, Macro } from '#common/records/profile.ts';
import { byte, converted, list, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import { deadzoneField, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { flag, regrouped, single } from './fields.ts';

export interface KeyRules extends Pick<CurveRules, 'deadzoneSteps'> {
  /** The most steps of a macro. */
  macroSteps: number;
}

/** A key as the image has it. In a profile, the members of `KeyMapping` are grouped as its `key`. */
type StoredKey = Omit<KeyMapping, 'keyType' | 'keyName'> & Omit<KeyProfile, 'key'>;

/** The turbo speed, or 0 while turbo is off. */
const turbo = converted(
  single(record({ isOn: flag, speed: byte })),
  ({ isOn, speed }) => (isOn ? speed : 0),
  (speed) => ({ isOn: speed > 0, speed }),
);

const mappedKeysField = (key: Field<string>): Field<string[]> =>
  converted(
    single(record({ isOn: flag, names: list(key, 3) })),
    ({ isOn, names }) => (isOn ? names.filter(Boolean) : []),
    (names) => ({ isOn: names.length > 0, names }),
  );

const hairTriggerMode = converted<number, Pick<HairTrigger, 'enabled' | 'mode'>>(
  byte,
  (status) => ({ enabled: status >= 128, mode: (status & 3) === 2 ? 2 : 1 }),
  ({ enabled, mode }) => (enabled ? 128 + (mode === 2 ? 2 : 1) : 0),
);

/** The range stays stored while the hair trigger is off. If it is all zeros, it was never set and reads as 10 to 90. */
const hairTrigger = converted(
  single(record({ status: hairTriggerMode, beginRange: byte, endRange: byte })),
  ({ status, beginRange, endRange }): HairTrigger => {
    const hasRange = status.enabled || endRange > 0;
    return { ...status, ...(hasRange ? { beginRange, endRange } : { beginRange: 10, endRange: 90 }) };
  },
  ({ enabled, mode, ...range }) => ({ status: { enabled, mode }, ...range }),
);

/** Two bytes. Values out of range are stored as the nearest possible one. */
const milliseconds = converted<number, number>(
  word,
  (stored) => stored,
  (value) => Math.min(Math.max(Math.trunc(value) || 0, 0), 0xffff),
);

/** The steps of a macro. The image has room for `count` of them, and none for the delay after the last one. */
function macroStepsField(key: Field<string>, count: number): Field<Macro['steps']> {
  const step = record({ key, hold: milliseconds, delay: milliseconds });
  const lastStep = converted(
    record({ key, hold: milliseconds }),
    (stored) => ({ ...stored, delay: 0 }),
    (value) => value,
  );
  const emptyStep = { key: '', hold: 0, delay: 0 };
  return converted(
    list(step, count, lastStep),
    (stored) => stored,
    (steps) => Array.from({ length: count }, (_, index) => ({ ...emptyStep, ...steps[index] })),
  );
}

const macroField = (key: Field<string>, maxSteps: number): Field<Macro> =>
  converted(
    single(
      record({ status: byte, cycleTime: milliseconds, count: byte, steps: macroStepsField(key, maxSteps) }),
    ),
    ({ status, cycleTime, count, steps }) => {
      if (count > maxSteps) log.error(`step_num > ${maxSteps}: `, count);
      return {
        isPressToTrigger: (status & 2) !== 0,
        cycle: (status & 4) !== 0,
        cycleTime,
        steps: status & 1 ? steps.slice(0, count) : [],
      };
    },
    ({ isPressToTrigger, cycle, cycleTime, steps }) => ({
      status: (steps.length ? 1 : 0) | (isPressToTrigger ? 2 : 0) | (cycle ? 4 : 0),
      cycleTime,
      count: Math.min(steps.length, maxSteps),
      steps,
    }),
  );

/** Converts a stored key to its entry in a profile, and back. */
const keyProfileField = (field: Field<StoredKey>): Field<KeyProfile> =>
  regrouped(
    field,
    ({ turbo, mapKeys, toggleOnPress, ...sections }) => ({
      key: { turbo, toggleOnPress, ...describeMapping(mapKeys, sections.macro) },
      ...sections,
    }),
    ({ key, ...sections }) => ({ ...key, ...sections }),
  );

/** The stored sensitivities between which a touch key can be set. The lightest touch has the lower number. */
export type TouchRange = readonly [lightest: number, firmest: number];

/** Pages show the sensitivity in per cent: 100 reacts to the lightest touch. */
const sensitivityField = ([lightest, firmest]: TouchRange): Field<number> => {
  const range = firmest - lightest;
  return converted<number, number>(
    word,
    (stored) => Math.trunc(((firmest - Math.min(Math.max(stored, lightest), firmest)) / range) * 100),
    (percent) => Math.trunc(firmest - (Math.min(Math.max(percent, 0), 100) / 100) * range),
  );
};

/** The fields for each kind of key. A function key can play a macro, a touch key feels how firmly it is touched. */
export function keyFields(key: Field<string>, { deadzoneSteps, macroSteps }: KeyRules) {
  const deadzone = deadzoneField(deadzoneSteps);
  const mapKeys = mappedKeysField(key);
  const toggleOnPress = flag;
  const trigger = record({ turbo, deadzone, mapKeys, toggleOnPress, hairTrigger, curve: storedCurve });
  const touch = (range: TouchRange) =>
    record({ turbo, mapKeys, toggleOnPress, triggerMode: byte, sensitivity: sensitivityField(range) });
  return {
    mapping: keyProfileField(record({ turbo, mapKeys, toggleOnPress })),
    functionKey: keyProfileField(
      record({ turbo, mapKeys, toggleOnPress, macro: macroField(key, macroSteps) }),
    ),
    trigger: keyProfileField(withCurve(trigger, { curvePoints: 3, deadzoneSteps })),
    touchKey: (range: TouchRange) => keyProfileField(touch(range)),
  };
}
