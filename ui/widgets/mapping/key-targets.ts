import { getDeviceConfig } from '#ui/core/store/device-features.ts';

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
