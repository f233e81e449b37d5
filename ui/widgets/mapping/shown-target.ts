import type { KeyMapping } from '#common/records/profile.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** What an extra key of the controller does by itself; any other key does what it is called. */
export const usualTarget = (name: string): string => getDeviceConfig().DefaultMapping?.[name] || name;

/** What the player has made of a key; undefined while it does what it always did. */
export function newTarget(name: string, { keyName, mapKeys }: KeyMapping): string | undefined {
  const [only = name, ...more] = mapKeys;
  const isUsual = !more.length && [name, usualTarget(name)].includes(only);
  return isUsual && keyName !== 'Macro' ? undefined : keyName;
}
