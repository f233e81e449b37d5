import type { KeyMapping, Macro } from './records/profile.ts';

/**
 * Describes in a profile's terms what a key does: its macro, the keys that it presses, or itself. With `ownName`, a key
 * that is mapped to itself counts as unmapped.
 */
export function describeMapping(
  mapKeys: string[],
  macro?: Macro,
  ownName?: string,
): Pick<KeyMapping, 'mapKeys' | 'keyType' | 'keyName'> {
  const [keyName = ''] = mapKeys;
  if (macro?.steps.length) return { mapKeys, keyType: 'Macro', keyName: 'Macro' };
  if (mapKeys.length > 1) return { mapKeys, keyType: 'More', keyName: 'More' };
  if (!keyName || keyName === ownName) return { mapKeys, keyType: 'Self', keyName: '' };
  const isKeyboardOrMouseKey = keyName.includes('_', 1);
  return { mapKeys, keyType: isKeyboardOrMouseKey ? 'Keyboard' : 'Mapped', keyName };
}
