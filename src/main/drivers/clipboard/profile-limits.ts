import { KeyNames } from '#common/key-names.ts';
import { models, type ModelFacts, type ModelName } from '#common/models.ts';
import { clamp } from '#common/numbers.ts';
import type { MacroStep } from '#common/records/profile.ts';
import { deadzoneRange, MOST_KEYS, ranges, type Range } from '#common/setting-ranges.ts';

const rangesByName: Readonly<Record<string, Range>> = ranges;

/** The range of the setting at this path. A range is listed by the setting's name, or by its last two names. */
function rangeOf(model: ModelName, path: readonly string[]): Range | undefined {
  const name = path.at(-1)!;
  const isDeadzone = name.endsWith('Deadzone');
  if (!isDeadzone) return rangesByName[name] ?? rangesByName[path.slice(-2).join('.')];
  const { triggers, sticks } = models[model];
  return deadzoneRange(path[0] === 'KeyProfiles' ? triggers : sticks);
}

/** The nearest value that the player could have set on the pages. */
export function withinRange(model: ModelName, path: readonly string[], value: number): number {
  const { hertz: reportRates }: ModelFacts = models[model];
  // The controller understands only these rates.
  if (reportRates && path.join('.') === 'GlobalSetting.reportRate') {
    const byDistance = reportRates.toSorted((a, b) => Math.abs(a - value) - Math.abs(b - value));
    return byDistance[0]!;
  }
  const { min, max } = rangeOf(model, path) ?? { min: -Infinity, max: Infinity };
  return clamp(Math.round(value), min, max);
}

/** The names that older versions gave to keys, and those of today. */
const oldNames: Readonly<Record<string, string>> = {
  KB_NUM_VOLUP: KeyNames.Button.KB_VOLUP,
  KB_NUM_VOLDOWN: KeyNames.Button.KB_VOLDOWN,
};
export const currentName = (text: unknown): unknown => oldNames[String(text)] ?? text;

const keyNames = new Set<string>(Object.values(KeyNames.Button));
/** Names of stick directions that only controllers of the native library have. */
const stickDirection = /^Inner[LR]Stick(Up|Down)?(Left|Right)?$/;
const isKey = (name: unknown): boolean => keyNames.has(String(name)) || stickDirection.test(String(name));

/**
 * Pasted macros may not press keys of a keyboard or mouse. They could start any program, and a copied text doesn't show
 * the player what its macros do.
 */
const isControllerKey = (name: unknown): boolean => isKey(name) && !/^(KB|MS)_/.test(String(name));

interface ListLimits {
  /** An item with all its members. */
  template: unknown;
  maxLength: number;
  /** Items that aren't allowed are left out. */
  isAllowed(item: unknown): boolean;
}

const keyList: ListLimits = { template: '', maxLength: MOST_KEYS, isAllowed: isKey };

/** The limits of lists whose length can change. All others always have the length of the defaults. */
export const listLimits = (model: ModelName, name: string): ListLimits | undefined =>
  ({
    mapKeys: keyList,
    triggerKey: keyList,
    steps: {
      template: { key: '', hold: 0, delay: 0 },
      maxLength: models[model].macroSteps,
      isAllowed: (step: unknown) => isControllerKey((step as MacroStep).key),
    },
  })[name];
