import { describeMapping } from '#common/key-mapping.ts';
import type { HairTrigger, KeyMapping, KeyProfile, Macro } from '#common/records/profile.ts';
import { byte, converted, list, record, word, type Field } from '../../drivers/encoding/fields.ts';
import { log } from '../../support/log.ts';
import { deadzoneOf, storedCurve, withCurve, type CurveRules } from './curves.ts';
import { flag, regrouped, single } from './fields.ts';

export interface KeyRules extends Pick<CurveRules, 'deadzoneSteps'> {
  macroSteps: number;
}

/** An entry as it is stored: the members of its `key` stand beside its sections. */
type StoredKey = Omit<KeyMapping, 'keyType' | 'keyName'> & Omit<KeyProfile, 'key'>;

const turbo = converted(
  single(record({ isOn: flag, speed: byte })),
  ({ isOn, speed }) => (isOn ? speed : 0),
  (speed) => ({ isOn: speed > 0, speed }),
);

const mapKeysOf = (key: Field<string>): Field<string[]> =>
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

/** Its range stays while it is off. One that was never set is all zeros. */
const hairTrigger = converted(
  single(record({ status: hairTriggerMode, beginRange: byte, endRange: byte })),
  ({ status, beginRange, endRange }): HairTrigger => {
    const isSet = status.enabled || endRange > 0;
    return { ...status, ...(isSet ? { beginRange, endRange } : { beginRange: 10, endRange: 90 }) };
  },
  ({ enabled, mode, ...range }) => ({ status: { enabled, mode }, ...range }),
);

const milliseconds = converted<number, number>(
  word,
  (stored) => stored,
  (value) => Math.min(Math.max(Math.trunc(value) || 0, 0), 0xffff),
);

function stepsOf(key: Field<string>, count: number): Field<Macro['steps']> {
  const step = record({ key, hold: milliseconds, delay: milliseconds });
  const lastStep = converted(
    record({ key, hold: milliseconds }),
    (stored) => ({ ...stored, delay: 0 }),
    (value) => value,
  );
  const none = { key: '', hold: 0, delay: 0 };
  return converted(
    list(step, count, lastStep),
    (stored) => stored,
    (steps) => Array.from({ length: count }, (_, index) => ({ ...none, ...steps[index] })),
  );
}

const macroOf = (key: Field<string>, most: number): Field<Macro> =>
  converted(
    single(record({ status: byte, cycleTime: milliseconds, count: byte, steps: stepsOf(key, most) })),
    ({ status, cycleTime, count, steps }) => {
      if (count > most) log.error(`step_num > ${most}: `, count);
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
      count: Math.min(steps.length, most),
      steps,
    }),
  );

const keyEntry = (packet: Field<StoredKey>): Field<KeyProfile> =>
  regrouped(
    packet,
    ({ turbo, mapKeys, toggleOnPress, ...sections }) => ({
      key: { turbo, toggleOnPress, ...describeMapping(mapKeys, sections.macro) },
      ...sections,
    }),
    ({ key, ...sections }) => ({ ...key, ...sections }),
  );

/** What a controller stores for the lightest and the firmest touch that it can ask for. */
export type TouchRange = readonly [lightest: number, firmest: number];

const sensitivityOf = ([least, most]: TouchRange): Field<number> =>
  converted<number, number>(
    word,
    (stored) => Math.trunc(((most - Math.min(Math.max(stored, least), most)) / (most - least)) * 100),
    (value) => Math.trunc(most - (Math.min(Math.max(value, 0), 100) / 100) * (most - least)),
  );

/** A plain key, one that can play a macro, a trigger, and one that feels a touch. */
export function keyPackets(key: Field<string>, { deadzoneSteps, macroSteps }: KeyRules) {
  const deadzone = deadzoneOf(deadzoneSteps);
  const mapKeys = mapKeysOf(key);
  const toggleOnPress = flag;
  const trigger = record({ turbo, deadzone, mapKeys, toggleOnPress, hairTrigger, curve: storedCurve });
  const touch = (range: TouchRange) =>
    record({ turbo, mapKeys, toggleOnPress, triggerMode: byte, sensitivity: sensitivityOf(range) });
  return {
    mapping: keyEntry(record({ turbo, mapKeys, toggleOnPress })),
    functionKey: keyEntry(record({ turbo, mapKeys, toggleOnPress, macro: macroOf(key, macroSteps) })),
    trigger: keyEntry(withCurve(trigger, { curvePoints: 3, deadzoneSteps })),
    touchKey: (range: TouchRange) => keyEntry(touch(range)),
  };
}
