import type { KeyMapping, Macro } from './records/profile.ts';

/**
 * Returns how the pages describe a key that presses `mapKeys`. If the key has a macro with steps, they show that
 * instead. A key that only presses itself (`ownName`) counts as not mapped.
 */
export function describeMapping(
  mapKeys: string[],
  macro?: Macro,
  ownName?: string,
): Pick<KeyMapping, 'mapKeys' | 'keyType' | 'keyName'> {
  if (macro?.steps.length) return { mapKeys, keyType: 'Macro', keyName: 'Macro' };
  if (mapKeys.length > 1) return { mapKeys, keyType: 'More', keyName: 'More' };
  const [keyName = ''] = mapKeys;
  const isMapped = keyName !== '' && keyName !== ownName;
  if (!isMapped) return { mapKeys, keyType: 'Self', keyName: '' };
  const isOfKeyboardOrMouse = /^(KB|MS)_/.test(keyName);
  return { mapKeys, keyType: isOfKeyboardOrMouse ? 'Keyboard' : 'Mapped', keyName };
}
