import { KeyNames } from '#common/key-names.ts';
import { models, type ModelFacts, type ModelName } from '#common/models.ts';
import { clamp } from '#common/numbers.ts';
import type { MacroStep } from '#common/records/profile.ts';
import { deadzoneRange, MOST_KEYS, ranges, type Range } from '#common/setting-ranges.ts';

const byName: Readonly<Record<string, Range>> = ranges;
const isDeadzone = (name: string): boolean => name.endsWith('Deadzone');

function rangeOf(model: ModelName, path: readonly string[]): Range | undefined {
  const name = path.at(-1)!;
  if (!isDeadzone(name)) return byName[name] ?? byName[path.slice(-2).join('.')];
  const { triggers, sticks } = models[model];
  return deadzoneRange(path[0] === 'KeyProfiles' ? triggers : sticks);
}

/** The nearest value that the pages could have set. */
export function withinRange(model: ModelName, path: readonly string[], value: number): number {
  const { hertz }: ModelFacts = models[model];
  // Others mean nothing to the controller.
  if (hertz && path.join('.') === 'GlobalSetting.reportRate')
    return hertz.toSorted((a, b) => Math.abs(a - value) - Math.abs(b - value))[0]!;
  const { min, max } = rangeOf(model, path) ?? { min: -Infinity, max: Infinity };
  return clamp(Math.round(value), min, max);
}

/** How older versions called them. */
const oldNames: Readonly<Record<string, string>> = {
  KB_NUM_VOLUP: KeyNames.Button.KB_VOLUP,
  KB_NUM_VOLDOWN: KeyNames.Button.KB_VOLDOWN,
};
export const nameNow = (text: unknown): unknown => oldNames[String(text)] ?? text;

const keyNames = new Set<string>(Object.values(KeyNames.Button));
/** The native library has names of its own for them. */
const stickDirection = /^Inner[LR]Stick(Up|Down)?(Left|Right)?$/;
const isKey = (name: unknown): boolean => keyNames.has(String(name)) || stickDirection.test(String(name));

/** Macros press only these. One that types could start any program, and nobody sees it in a copied text. */
const isOnController = (name: unknown): boolean => isKey(name) && !/^(KB|MS)_/.test(String(name));

interface ListLimits {
  /** What each item has. */
  item: unknown;
  most: number;
  /** Leaves out the others. */
  takes(item: unknown): boolean;
}

const keys: ListLimits = { item: '', most: MOST_KEYS, takes: isKey };

/** Of the lists that can be empty; the others are as long as the defaults have them. */
export const listLimits = (model: ModelName, name: string): ListLimits | undefined =>
  ({
    mapKeys: keys,
    triggerKey: keys,
    steps: {
      item: { key: '', hold: 0, delay: 0 },
      most: models[model].macroSteps,
      takes: (step: unknown) => isOnController((step as MacroStep).key),
    },
  })[name];
