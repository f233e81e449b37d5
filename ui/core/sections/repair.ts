import { deadzoneRange, settingRanges, type Range } from '#common/setting-ranges.ts';
import { clamp } from '../utils/numbers.ts';
import { applyChanges, mapValues, valueAt } from '../utils/plain-objects.ts';
import type { ResponseKind } from './response.ts';

/** Returns the value itself if it is valid, and otherwise a valid one in its place. */
type Rule = (value: unknown, defaultValue: unknown) => unknown;
/** A rule for a value, or for each setting of an object. Settings without a rule are never corrected. */
export type Rules = Rule | { readonly [name: string]: Rules };

/** Limits a number to a range. A text such as "5" becomes a number, and anything else becomes the default. */
export const inRange =
  ({ min, max }: Range): Rule =>
  (value, defaultValue) => {
    const number = Number(value);
    return Number.isFinite(number) ? clamp(number, min, max) : defaultValue;
  };

/** Corrects each item of a list by the same rules. A list of another length is replaced by the default. */
const listOfLength =
  (length: number, itemRules: Rules): Rule =>
  (value, defaultValue) => {
    const defaultItems = defaultValue as unknown[];
    if (!Array.isArray(value) || value.length !== length) return defaultItems;
    return value.map((item, index) => repair(itemRules, item, defaultItems[index]));
  };

/** An empty key name becomes "NC", which stands for no key. */
export const keyNameRule: Rule = (value) => value || 'NC';

/** Rules that limit each of these settings to its range in `settingRanges`, which is the same for all models. */
export const inSettingRanges = (...settings: (keyof typeof settingRanges)[]): Record<string, Rule> =>
  Object.fromEntries(settings.map((name) => [name, inRange(settingRanges[name])]));

/** For controls that always have an output: the type 0, which stands for no output, becomes 1. */
export const activeOutputTypeRule = inRange({ ...settingRanges.outputType, min: 1 });

/** Rules that correct the stored response of a stick or trigger. */
export function responseRules(kind: ResponseKind): Rules {
  const inDeadzoneRange = inRange(deadzoneRange(kind));
  return {
    deadzone: {
      beginDeadzone: inDeadzoneRange,
      endDeadzone: inDeadzoneRange,
      beginAntiDeadzone: inDeadzoneRange,
      endAntiDeadzone: inDeadzoneRange,
    },
    curve: {
      ...inSettingRanges('type', 'curvature'),
      points: listOfLength(kind.curvePointCount, inSettingRanges('x', 'y')),
    },
  };
}

/** Returns the corrected value. For an object with several settings, returns only those settings that have rules. */
function repair(rules: Rules, value: unknown, defaultValue: unknown): unknown {
  if (typeof rules === 'function') return rules(value, defaultValue);
  return mapValues(rules, (settingRules, name) =>
    repair(settingRules, valueAt(value, name), valueAt(defaultValue, name)),
  );
}

export const repaired = <Value>(rules: Rules, value: Value, defaultValue: Value): Value =>
  applyChanges(value, repair(rules, value, defaultValue)) as Value;
