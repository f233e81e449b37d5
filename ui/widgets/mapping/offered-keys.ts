import { getDeviceConfig } from '#ui/core/store/device-features.ts';
import type { MacroModel } from './macro-models.ts';

export const isStickDirection = (key: string): boolean => /^[LR]S(Up|Under|Left|Right)/.test(key);

/** The controller's keys that one of them can stand for. The Shift layer can't be opened from within. */
export function targetsOf(name: string): string[] {
  const { SpecialMapping, MappingList = [], currentProfileIndex } = getDeviceConfig();
  const isOffered = (key: string): boolean =>
    !isStickDirection(key) && (key !== 'Shift' || currentProfileIndex !== 'Shift');
  return (SpecialMapping?.[name] ?? MappingList).filter(isOffered);
}

export function stickDirections(): string[] {
  const { MacorMappingList, MappingList = [] } = getDeviceConfig();
  return (MacorMappingList ?? MappingList).filter(isStickDirection);
}

/** These are no keys that could be pressed. */
const functions = ['NC', 'Shift', 'Mute'];

/** What a step of a macro can press. */
export function stepKeys({ stickKeys }: MacroModel): string[] {
  const { MacorMappingList, MappingList = [] } = getDeviceConfig();
  return MacorMappingList ?? [...MappingList.filter((key) => !functions.includes(key)), ...stickKeys];
}

/** The same in a pasted macro, where a diagonal is two steps already. */
export const pastedKeys = (model: MacroModel): string[] => [
  ...stepKeys(model).filter((key) => !model.diagonals?.[key]),
  ...(model.pastedKeys ?? []),
];
