import { isRecord } from '#common/plain-data.ts';
import { deadzoneRange, ranges, type Range } from '#common/setting-ranges.ts';
import { clamp } from '../utils/numbers.ts';
import { merged } from '../utils/plain-records.ts';
import type { ResponseKind } from './response.ts';

/** Makes the nearest sensible value of what a controller gives; where there is none, the other one. */
type Rule = (value: unknown, otherwise: unknown) => unknown;
export type Rules = Rule | { readonly [name: string]: Rules };

export const inRange =
  ({ min, max }: Range): Rule =>
  (value, otherwise) => {
    const number = Number(value);
    return Number.isFinite(number) ? clamp(number, min, max) : otherwise;
  };

const listOf =
  (length: number, rules: Rules): Rule =>
  (value, otherwise) => {
    const stood = otherwise as unknown[];
    if (!Array.isArray(value) || value.length !== length) return stood;
    return value.map((item, index) => repair(rules, item, stood[index]));
  };

export const keyName: Rule = (value) => value || 'NC';

/** For numbers that have their usual names. */
export const rulesFor = (...names: (keyof typeof ranges)[]): Record<string, Rule> =>
  Object.fromEntries(names.map((name) => [name, inRange(ranges[name])]));

/** Zero stands for no output. */
export const someOutput = inRange({ ...ranges.outputType, min: 1 });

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

function repair(rules: Rules, value: unknown, otherwise: unknown): unknown {
  if (typeof rules === 'function') return rules(value, otherwise);
  const field = (record: unknown, name: string): unknown => (isRecord(record) ? record[name] : undefined);
  return Object.fromEntries(
    Object.entries(rules).map(([name, rule]) => [
      name,
      repair(rule, field(value, name), field(otherwise, name)),
    ]),
  );
}

/** A value of which all makes sense. */
export const repaired = <Value>(rules: Rules, value: Value, otherwise: Value): Value =>
  merged(value, repair(rules, value, otherwise)) as Value;
