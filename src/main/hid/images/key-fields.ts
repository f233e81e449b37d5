import { describeMapping } from '#common/key-mapping.ts';
import type { HairTrigger, KeyMapping, KeyProfile, Macro } from '#common/records/profile.ts';
import { bigEndianWord, byte, converted, list, record, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import { deadzoneField, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { flag, regrouped, sentWhole } from './fields.ts';

export interface KeyRules extends Pick<CurveRules, 'deadzoneSteps'> {
  /** The most steps of a macro. */
  macroSteps: number;
}

/** A key's settings as the image has them. In a profile, the members of `KeyMapping` are grouped as `key`. */
type StoredKey = Omit<KeyMapping, 'keyType' | 'keyName'> & Omit<KeyProfile, 'key'>;

/** The turbo speed, or 0 while turbo is off. */
const turbo = converted(sentWhole(record({ isOn: flag, speed: byte })), {
  toValue: ({ isOn, speed }) => (isOn ? speed : 0),
  toStored: (speed) => ({ isOn: speed > 0, speed }),
});

/** The names of up to three keys that a key is mapped to. An empty list switches the mapping off. */
const mappedKeysField = (keyName: Field<string>): Field<string[]> =>
  converted(sentWhole(record({ isOn: flag, names: list(keyName, 3) })), {
    toValue: ({ isOn, names }) => (isOn ? names.filter(Boolean) : []),
    toStored: (names) => ({ isOn: names.length > 0, names }),
  });

/** The highest bit of a hair trigger's status. The lowest two hold the mode, 1 or 2. */
const HAIR_TRIGGER_ON = 128;
const hairTriggerStatus = converted<number, Pick<HairTrigger, 'enabled' | 'mode'>>(byte, {
  toValue: (status) => ({ enabled: status >= HAIR_TRIGGER_ON, mode: (status & 3) === 2 ? 2 : 1 }),
  toStored: ({ enabled, mode }) => (enabled ? HAIR_TRIGGER_ON + (mode === 2 ? 2 : 1) : 0),
});

const storedHairTrigger = record({ status: hairTriggerStatus, beginRange: byte, endRange: byte });
/** The range stays stored while the hair trigger is off. If it is all zeros, it was never set and reads as 10 to 90. */
const hairTrigger = converted(sentWhole(storedHairTrigger), {
  toValue: ({ status, beginRange, endRange }): HairTrigger => {
    const hasRange = status.enabled || endRange > 0;
    const range = hasRange ? { beginRange, endRange } : { beginRange: 10, endRange: 90 };
    return { ...status, ...range };
  },
  toStored: ({ enabled, mode, ...range }) => ({ status: { enabled, mode }, ...range }),
});

/** A time from 0 to 65535 ms. Values out of range are stored as the nearest possible one. */
const milliseconds = converted<number, number>(bigEndianWord, {
  toValue: (stored) => stored,
  toStored: (value) => Math.min(Math.max(Math.trunc(value) || 0, 0), 0xffff),
});

/**
 * The steps of a macro, which are always `count` in the image: unused ones are empty. The image has no room for the
 * delay after the last one.
 */
function macroStepsField(keyName: Field<string>, count: number): Field<Macro['steps']> {
  const step = record({ key: keyName, hold: milliseconds, delay: milliseconds });
  const lastStep = converted(record({ key: keyName, hold: milliseconds }), {
    toValue: (stored) => ({ ...stored, delay: 0 }),
    toStored: (value) => value,
  });
  const emptyStep = { key: '', hold: 0, delay: 0 };
  return converted(list(step, count, lastStep), {
    toValue: (stored) => stored,
    toStored: (steps) => Array.from({ length: count }, (_, index) => ({ ...emptyStep, ...steps[index] })),
  });
}

/** The bits of a macro's status. */
const HAS_STEPS = 1;
const PRESS_TO_TRIGGER = 2;
const CYCLE = 4;

function macroField(keyName: Field<string>, maxSteps: number): Field<Macro> {
  const steps = macroStepsField(keyName, maxSteps);
  return converted(sentWhole(record({ status: byte, cycleTime: milliseconds, count: byte, steps })), {
    toValue: ({ status, cycleTime, count, steps }) => {
      if (count > maxSteps) log.error(`step_num > ${maxSteps}: `, count);
      return {
        isPressToTrigger: (status & PRESS_TO_TRIGGER) !== 0,
        cycle: (status & CYCLE) !== 0,
        cycleTime,
        steps: status & HAS_STEPS ? steps.slice(0, count) : [],
      };
    },
    toStored: ({ isPressToTrigger, cycle, cycleTime, steps }) => ({
      status:
        (steps.length ? HAS_STEPS : 0) | (isPressToTrigger ? PRESS_TO_TRIGGER : 0) | (cycle ? CYCLE : 0),
      cycleTime,
      count: Math.min(steps.length, maxSteps),
      steps,
    }),
  });
}

/** Converts a key's stored settings to its entry in a profile, and back. */
const keyProfileField = (field: Field<StoredKey>): Field<KeyProfile> =>
  regrouped(field, {
    toValue: ({ turbo, mapKeys, toggleOnPress, ...otherSettings }) => ({
      key: { turbo, toggleOnPress, ...describeMapping(mapKeys, otherSettings.macro) },
      ...otherSettings,
    }),
    toStored: ({ key, ...otherSettings }) => ({ ...key, ...otherSettings }),
  });

/** The stored sensitivities between which a touch key can be set. The lightest touch has the lower number. */
export type TouchRange = readonly [lightest: number, firmest: number];

const clamp = (value: number, min: number, max: number): number => Math.min(Math.max(value, min), max);

/** The sensitivity of a touch key in per cent: 100 reacts to the lightest touch, 0 only to the firmest. */
const sensitivityField = ([lightest, firmest]: TouchRange): Field<number> => {
  const range = firmest - lightest;
  return converted<number, number>(bigEndianWord, {
    toValue: (stored) => Math.trunc(((firmest - clamp(stored, lightest, firmest)) / range) * 100),
    toStored: (percent) => Math.trunc(firmest - (clamp(percent, 0, 100) / 100) * range),
  });
};

/**
 * The fields for each kind of key. All kinds can be mapped to other keys. A function key can also play a macro, and a
 * touch key feels how firmly it is touched. `keyName` is the field that stores the name of a key.
 */
export function keyFields(keyName: Field<string>, { deadzoneSteps, macroSteps }: KeyRules) {
  const mapKeys = mappedKeysField(keyName);
  const toggleOnPress = flag;
  const macro = macroField(keyName, macroSteps);
  const deadzone = deadzoneField(deadzoneSteps);
  const trigger = record({ turbo, deadzone, mapKeys, toggleOnPress, hairTrigger, curve: storedCurve });
  const touchKey = (range: TouchRange) =>
    record({ turbo, mapKeys, toggleOnPress, triggerMode: byte, sensitivity: sensitivityField(range) });
  return {
    plainKey: keyProfileField(record({ turbo, mapKeys, toggleOnPress })),
    functionKey: keyProfileField(record({ turbo, mapKeys, toggleOnPress, macro })),
    trigger: keyProfileField(withCurve(trigger, { curvePoints: 3, deadzoneSteps })),
    touchKey: (range: TouchRange) => keyProfileField(touchKey(range)),
  };
}
