import { getDeviceConfig } from '#ui/core/store/device-features.ts';
import type { MacroModel } from './macro-models.ts';

export const isStickDirection = (key: string): boolean => /^[LR]S(Up|Under|Left|Right)/.test(key);

/** The keys of the controller to which a key can be mapped. In the Shift layer, that excludes the Shift key. */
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

/** Targets for mappings that a macro can't press. */
const functionKeys = ['NC', 'Shift', 'Mute'];

/** The keys that a step of a macro can press. */
export function stepKeys({ stickKeys }: MacroModel): string[] {
  const { MacorMappingList, MappingList = [] } = getDeviceConfig();
  return MacorMappingList ?? [...MappingList.filter((key) => !functionKeys.includes(key)), ...stickKeys];
}

/** The keys that a pasted macro can press. It has no diagonals, as each is copied as two steps. */
export const pastedKeys = (model: MacroModel): string[] => [
  ...stepKeys(model).filter((key) => !model.diagonals?.[key]),
  ...(model.pastedKeys ?? []),
];
