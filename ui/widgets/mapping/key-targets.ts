import type { KeyMapping } from '#common/records/profile.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** What a key presses without a mapping: usually itself, but the extra keys of some models press another key. */
export const defaultTarget = (name: string): string => getDeviceConfig().DefaultMapping?.[name] || name;

/** The targets to which the player has mapped a key. Empty if the player hasn't mapped it. */
export function customTargets(keyName: string, { keyType, mapKeys }: KeyMapping): readonly string[] {
  if (keyType === 'Macro') return ['Macro'];
  // For a key without a mapping, some profiles list the key itself, and others its default target.
  const isUnmapped = mapKeys.length === 1 && [keyName, defaultTarget(keyName)].includes(mapKeys[0]!);
  return isUnmapped ? [] : mapKeys;
}
