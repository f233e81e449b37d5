import { KeyNames } from '#common/key-names.ts';
import { modelFacts, type ModelFacts, type ModelName } from '#common/models.ts';
import { clamp } from '#common/numbers.ts';
import type { MacroStep } from '#common/records/profile.ts';
import { deadzoneRange, MAX_CHOSEN_KEYS, settingRanges, type Range } from '#common/setting-ranges.ts';

/** The ranges of settings, by the setting's name or by the last two names of its path. */
const rangesByName: Readonly<Record<string, Range>> = settingRanges;

/**
 * Returns the range of the number at a path, such as ['Sticks', 'Left', 'deadzone', 'beginDeadzone']. Undefined if any
 * number is allowed.
 */
function rangeOf(model: ModelName, path: readonly string[]): Range | undefined {
  const name = path.at(-1)!;
  if (name.endsWith('Deadzone')) {
    const { triggers, sticks } = modelFacts[model];
    // The triggers are among the keys of a profile. The gyro has the same range as the sticks.
    const isTrigger = path[0] === 'KeyProfiles';
    return deadzoneRange(isTrigger ? triggers : sticks);
  }
  // If several settings have the same name, the name before it in the path is added, as in `hairTrigger.mode`.
  const lastTwoNames = path.slice(-2).join('.');
  return rangesByName[name] ?? rangesByName[lastTwoNames];
}

/** Returns the nearest number that the player could have set on the pages. */
export function withinRange(model: ModelName, path: readonly string[], value: number): number {
  const { pollingRates }: ModelFacts = modelFacts[model];
  const isPollingRate = path.join('.') === 'GlobalSetting.reportRate';
  if (isPollingRate && pollingRates) {
    const nearestFirst = pollingRates.toSorted((a, b) => Math.abs(a - value) - Math.abs(b - value));
    return nearestFirst[0]!;
  }
  const range = rangeOf(model, path);
  const roundedValue = Math.round(value);
  return range ? clamp(roundedValue, range.min, range.max) : roundedValue;
}

/** The new names of renamed keys, by their old names, which profiles from older versions of the program can have. */
const renamedKeys: { readonly [Name in ModelName]?: ReadonlyMap<string, string> } = {
  P6S: new Map([
    ['KB_NUM_VOLUP', KeyNames.Button.KB_VOLUP],
    ['KB_NUM_VOLDOWN', KeyNames.Button.KB_VOLDOWN],
  ]),
};
/** Returns the new name of a renamed key. All other texts are returned as they are. */
export const toCurrentKeyName = (model: ModelName, text: string): string =>
  renamedKeys[model]?.get(text) ?? text;

/** All keys to which a key can be mapped, also those of a keyboard and mouse. */
const keyNames = new Set<unknown>(Object.values(KeyNames.Button));
/** The directions of a stick, such as `InnerLStickUp`. With the native library, they can be chosen like keys. */
const stickDirection = /^Inner[LR]Stick(Up|Down|(Up|Down)?(Left|Right))$/;
const isKey = (name: unknown): boolean => keyNames.has(name) || stickDirection.test(String(name));

const keyboardOrMouseKey = /^(KB|MS)_/;
/**
 * True for the controller's own keys. Pasted macros may only press these: the player can't read a copied text, so a
 * macro in it could secretly type on the keyboard and start any program.
 */
const isControllerKey = (name: unknown): boolean => isKey(name) && !keyboardOrMouseKey.test(String(name));

interface ListLimits {
  /** An item with default values, for the members that a pasted item may lack. */
  template: unknown;
  maxLength: number;
  /** Items for which this returns false are left out. */
  isAllowed(item: unknown): boolean;
}

const keyList: ListLimits = { template: '', maxLength: MAX_CHOSEN_KEYS, isAllowed: isKey };

/** Returns the limits of a pasted list. Undefined if the list must have as many items as in the default profile. */
export function listLimits(model: ModelName, listName: string): ListLimits | undefined {
  if (listName === 'mapKeys' || listName === 'triggerKey') return keyList;
  if (listName !== 'steps') return undefined;
  return {
    template: { key: '', hold: 0, delay: 0 },
    maxLength: modelFacts[model].maxMacroSteps,
    isAllowed: (step) => isControllerKey((step as MacroStep).key),
  };
}
