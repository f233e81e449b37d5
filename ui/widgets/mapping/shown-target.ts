import type { KeyMapping } from '#common/records/profile.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** What an extra key of the controller does by itself; any other key does what it is called. */
export const usualTarget = (name: string): string => getDeviceConfig().DefaultMapping?.[name] || name;

/** What the player has made of a key: nothing while it does what it always did. */
export function newTargets(name: string, { keyType, mapKeys }: KeyMapping): readonly string[] {
  if (keyType === 'Macro') return ['Macro'];
  const isUsual = mapKeys.length === 1 && [name, usualTarget(name)].includes(mapKeys[0]!);
  return isUsual ? [] : mapKeys;
}
