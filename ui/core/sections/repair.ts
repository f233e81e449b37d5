import { deadzoneRange, ranges, type Range } from '#common/setting-ranges.ts';
import { clamp } from '../utils/numbers.ts';
import { applyChanges, mapFields, valueAt } from '../utils/plain-records.ts';
import type { ResponseKind } from './response.ts';

/** Returns the valid value that is nearest to what the controller reported, or the default if there is none. */
type Rule = (value: unknown, defaultValue: unknown) => unknown;
/** The rule for a value, or the rules for the fields of a record. */
export type Rules = Rule | { readonly [name: string]: Rules };

/** The rule for a number: a text such as "5" is converted, and a number outside the range is moved to its limit. */
export const inRange =
  ({ min, max }: Range): Rule =>
  (value, defaultValue) => {
    const number = Number(value);
    return Number.isFinite(number) ? clamp(number, min, max) : defaultValue;
  };

/** Applies rules to each item of a list. A list of another length is replaced by the default. */
const listOf =
  (length: number, itemRules: Rules): Rule =>
  (value, defaultValue) => {
    const defaultItems = defaultValue as unknown[];
    if (!Array.isArray(value) || value.length !== length) return defaultItems;
    return value.map((item, index) => repair(itemRules, item, defaultItems[index]));
  };

/** The rule for the name of a key. Without a name, it is "NC", which stands for no key. */
export const keyName: Rule = (value) => value || 'NC';

/** Rules that keep the named settings in their usual ranges. */
export const rulesFor = (...settings: (keyof typeof ranges)[]): Record<string, Rule> =>
  Object.fromEntries(settings.map((name) => [name, inRange(ranges[name])]));

/** An output type other than 0, which stands for no output. */
export const activeOutputType = inRange({ ...ranges.outputType, min: 1 });

export function responseRules(kind: ResponseKind): Rules {
  const zone = inRange(deadzoneRange(kind));
  return {
    deadzone: { beginDeadzone: zone, endDeadzone: zone, beginAntiDeadzone: zone, endAntiDeadzone: zone },
    curve: {
      ...rulesFor('type', 'curvature'),
      points: listOf(kind.curvePoints, rulesFor('x', 'y')),
    },
  };
}

/** Applies the rules to a value. Of a record, returns only the fields that have rules. */
function repair(rules: Rules, value: unknown, defaultValue: unknown): unknown {
  if (typeof rules === 'function') return rules(value, defaultValue);
  return mapFields(rules, (fieldRules, name) =>
    repair(fieldRules, valueAt(value, name), valueAt(defaultValue, name)),
  );
}

/** Returns the value with all invalid parts corrected. */
export const repaired = <Value>(rules: Rules, value: Value, defaultValue: Value): Value =>
  applyChanges(value, repair(rules, value, defaultValue)) as Value;
