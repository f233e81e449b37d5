import type { KeyMapping } from '#common/records/profile.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** What a key does without a mapping: an extra key presses another key, any other key just presses itself. */
export const defaultTarget = (name: string): string => getDeviceConfig().DefaultMapping?.[name] || name;

/** What the player has mapped a key to. Empty if the key does what it does by default. */
export function customTargets(name: string, { keyType, mapKeys }: KeyMapping): readonly string[] {
  if (keyType === 'Macro') return ['Macro'];
  const isDefault = mapKeys.length === 1 && [name, defaultTarget(name)].includes(mapKeys[0]!);
  return isDefault ? [] : mapKeys;
}
