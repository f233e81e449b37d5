import { getDeviceConfig } from '#ui/core/store/device-features.ts';
import type { MacroModel } from './macro-models.ts';

/** Whether a key's name stands for a direction of a stick, such as "LSUp" or "LSUpLeft". */
export const isStickDirection = (key: string): boolean => /^[LR]S(Up|Under|Left|Right)/.test(key);

/** All targets that the player can choose for a key, except the directions of sticks: see `stickDirections`. */
export function availableTargets(keyName: string): string[] {
  const { SpecialMapping, MappingList = [], currentProfileIndex: openSlot } = getDeviceConfig();
  // Some keys have a list of targets of their own.
  const targets = SpecialMapping?.[keyName] ?? MappingList;
  // In the Shift layer, no key can be mapped to the Shift key, which opens this layer.
  const excludedKey = openSlot === 'Shift' ? 'Shift' : undefined;
  return targets.filter((target) => !isStickDirection(target) && target !== excludedKey);
}

export function stickDirections(): string[] {
  // Models that have a list of keys for macros only list the directions of sticks in that list.
  const { MacorMappingList, MappingList = [] } = getDeviceConfig();
  return (MacorMappingList ?? MappingList).filter(isStickDirection);
}

/** Keys that other keys can be mapped to, but that the steps of a macro can't press. */
const targetsWithoutMacro = ['NC', 'Shift', 'Mute'];

export function stepKeys({ stickKeys }: MacroModel): string[] {
  const { MacorMappingList, MappingList = [] } = getDeviceConfig();
  if (MacorMappingList) return MacorMappingList;
  const keys = MappingList.filter((key) => !targetsWithoutMacro.includes(key));
  return [...keys, ...stickKeys];
}

/** The keys that a pasted macro can press. Diagonals aren't among them, as each is copied as two steps. */
export const pasteableKeys = (model: MacroModel): string[] => [
  ...stepKeys(model).filter((key) => !model.diagonals?.[key]),
  ...(model.extraPasteableKeys ?? []),
];
