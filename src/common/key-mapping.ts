import type { KeyMapping, Macro } from './records/profile.ts';

/** How profiles name what a key does. A mapping to the key itself counts as none where its own name is given. */
export function describeMapping(
  mapKeys: string[],
  macro?: Macro,
  own?: string,
): Pick<KeyMapping, 'mapKeys' | 'keyType' | 'keyName'> {
  const [keyName = ''] = mapKeys;
  if (macro?.steps.length) return { mapKeys, keyType: 'Macro', keyName: 'Macro' };
  if (mapKeys.length > 1) return { mapKeys, keyType: 'More', keyName: 'More' };
  if (!keyName || keyName === own) return { mapKeys, keyType: 'Self', keyName: '' };
  return { mapKeys, keyType: keyName.includes('_', 1) ? 'Keyboard' : 'Mapped', keyName };
}
