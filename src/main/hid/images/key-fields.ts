import { describeMapping } from '#common/key-mapping.ts';
import { clamp } from '#common/numbers.ts';
import type { HairTrigger, KeyMapping, KeyProfile, Macro } from '#common/records/profile.ts';
import { bigEndianWord, byte, converted, list, struct, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import { deadzoneField, storedCurve, withShownCurve, type CurveRules } from './curves.ts';
import { flag, regrouped, sentWhole } from './fields.ts';

export interface KeyRules extends Pick<CurveRules, 'stepsPerPercent'> {
  maxMacroSteps: number;
}

/** The settings of a key as an image has them: all side by side. In a profile, some are in an object `key`. */
type StoredKey = Omit<KeyMapping, 'keyType' | 'keyName'> & Omit<KeyProfile, 'key'>;

/** How often a held key presses itself, in presses per second. 0 switches turbo off. */
const turbo = converted(sentWhole(struct({ isOn: flag, speed: byte })), {
  toValue: ({ isOn, speed }) => (isOn ? speed : 0),
  toStored: (speed) => ({ isOn: speed > 0, speed }),
});

/** The names of up to three keys that a key presses in place of itself. */
const mappedKeysField = (keyNameField: Field<string>): Field<string[]> =>
  converted(sentWhole(struct({ isOn: flag, names: list(keyNameField, 3) })), {
    toValue: ({ isOn, names }) => (isOn ? names.filter(Boolean) : []),
    // Missing names are stored as the code 0.
    toStored: (names) => ({ isOn: names.length > 0, names }),
  });

const HAIR_TRIGGER_ON = 0b1000_0000;
const HAIR_TRIGGER_MODE = 0b0000_0011;
/** The hair trigger has only the modes 1 and 2. Any other number counts as 1. */
const validMode = (mode: number): 1 | 2 => (mode === 2 ? 2 : 1);
/** Whether the hair trigger is on, and its mode. While it's off, the mode isn't stored, and reads as 1. */
const hairTriggerStatus = converted<number, Pick<HairTrigger, 'enabled' | 'mode'>>(byte, {
  toValue: (status) => ({
    enabled: (status & HAIR_TRIGGER_ON) !== 0,
    mode: validMode(status & HAIR_TRIGGER_MODE),
  }),
  toStored: ({ enabled, mode }) => (enabled ? HAIR_TRIGGER_ON | validMode(mode) : 0),
});

const storedHairTrigger = struct({ status: hairTriggerStatus, beginRange: byte, endRange: byte });
/** All settings of a hair trigger. Its range stays stored while it's off, and reads as 10 to 90 if it was never set. */
const hairTrigger = converted(sentWhole(storedHairTrigger), {
  toValue: ({ status, beginRange, endRange }): HairTrigger => {
    const hasRange = status.enabled || endRange > 0;
    const range = hasRange ? { beginRange, endRange } : { beginRange: 10, endRange: 90 };
    return { ...status, ...range };
  },
  toStored: ({ enabled, mode, ...range }) => ({ status: { enabled, mode }, ...range }),
});

/** A time from 0 to 65535 ms. Other values are stored as the nearest possible one. */
const milliseconds = converted<number, number>(bigEndianWord, {
  toValue: (stored) => stored,
  toStored: (value) => clamp(Math.trunc(value) || 0, 0, 0xffff),
});

/** The steps of a macro. An image always has room for `maxSteps` steps. Those after the end of the macro are empty. */
function macroStepsField(keyNameField: Field<string>, maxSteps: number): Field<Macro['steps']> {
  const step = struct({ key: keyNameField, hold: milliseconds, delay: milliseconds });
  // An image has no room for the delay of the very last step.
  const lastStep = converted(struct({ key: keyNameField, hold: milliseconds }), {
    toValue: (stored) => ({ ...stored, delay: 0 }),
    toStored: ({ key, hold }) => ({ key, hold }),
  });
  const emptyStep = { key: '', hold: 0, delay: 0 };
  return converted(list(step, maxSteps, lastStep), {
    toValue: (stored) => stored,
    toStored: (steps) => Array.from({ length: maxSteps }, (_, index) => ({ ...emptyStep, ...steps[index] })),
  });
}

/** The bits in the status byte of a macro. */
const HAS_STEPS = 1;
const PRESS_TO_TRIGGER = 2;
const CYCLE = 4;

function macroField(keyNameField: Field<string>, maxSteps: number): Field<Macro> {
  const storedMacro = struct({
    status: byte,
    cycleTime: milliseconds,
    count: byte,
    steps: macroStepsField(keyNameField, maxSteps),
  });
  return converted(sentWhole(storedMacro), {
    toValue({ status, cycleTime, count, steps }) {
      if (count > maxSteps) log.error(`step_num > ${maxSteps}: `, count);
      return {
        isPressToTrigger: (status & PRESS_TO_TRIGGER) !== 0,
        cycle: (status & CYCLE) !== 0,
        cycleTime,
        steps: status & HAS_STEPS ? steps.slice(0, count) : [],
      };
    },
    toStored({ isPressToTrigger, cycle, cycleTime, steps }) {
      let status = 0;
      if (steps.length) status |= HAS_STEPS;
      if (isPressToTrigger) status |= PRESS_TO_TRIGGER;
      if (cycle) status |= CYCLE;
      return { status, cycleTime, count: Math.min(steps.length, maxSteps), steps };
    },
  });
}

/**
 * Converts the settings of a key between images and profiles. In a profile, those that decide what the key does are in
 * an object `key`, and all others beside it.
 */
const keyProfileField = (storedKey: Field<StoredKey>): Field<KeyProfile> =>
  regrouped(storedKey, {
    toValue({ turbo, mapKeys, toggleOnPress, ...otherSettings }) {
      const { keyType, keyName } = describeMapping(mapKeys, otherSettings.macro);
      return { key: { turbo, toggleOnPress, mapKeys, keyType, keyName }, ...otherSettings };
    },
    // `keyType` and `keyName` only describe `mapKeys` for the pages, and have no field in the image.
    toStored: ({ key, ...otherSettings }) => ({ ...key, ...otherSettings }),
  });

/** The lowest and the highest threshold of a touch key. The key ignores touches that are lighter than its threshold. */
export type TouchRange = readonly [lowest: number, highest: number];

/** The sensitivity of a touch key, in per cent. 100 stands for the lowest threshold, and 0 for the highest. */
const sensitivityField = ([lowest, highest]: TouchRange): Field<number> => {
  const range = highest - lowest;
  // The protocol demands `Math.trunc`, although some numbers then read back as one less, such as 58 as 57.
  return converted<number, number>(bigEndianWord, {
    toValue: (threshold) => Math.trunc(((highest - clamp(threshold, lowest, highest)) / range) * 100),
    toStored: (percent) => Math.trunc(highest - (clamp(percent, 0, 100) / 100) * range),
  });
};

/**
 * Returns a field for each kind of key, with all its settings. Function keys can also play macros, and touch keys feel
 * how firmly they're touched, each in a range of its own.
 */
export function keyFields(keyNameField: Field<string>, { stepsPerPercent, maxMacroSteps }: KeyRules) {
  const mapKeys = mappedKeysField(keyNameField);
  const toggleOnPress = flag;
  const macro = macroField(keyNameField, maxMacroSteps);
  const deadzone = deadzoneField(stepsPerPercent);
  // The fields of each struct are in the order in which they are stored.
  const plainKey = struct({ turbo, mapKeys, toggleOnPress });
  const functionKey = struct({ turbo, mapKeys, toggleOnPress, macro });
  const trigger = struct({ turbo, deadzone, mapKeys, toggleOnPress, hairTrigger, curve: storedCurve });
  const touchKey = (range: TouchRange) =>
    struct({ turbo, mapKeys, toggleOnPress, triggerMode: byte, sensitivity: sensitivityField(range) });
  return {
    plainKey: keyProfileField(plainKey),
    functionKey: keyProfileField(functionKey),
    trigger: keyProfileField(withShownCurve(trigger, { curvePointCount: 3, stepsPerPercent })),
    touchKey: (range: TouchRange) => keyProfileField(touchKey(range)),
  };
}
