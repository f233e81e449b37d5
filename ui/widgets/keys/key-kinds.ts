/**
 * The kinds of keys that a player can choose. "Buttons" are the controller's keys. Each kind is also the key of its
 * title in the translations.
 */
export const keyKinds = ['Buttons', 'Mouse', 'Keyboard', 'Numpad'] as const;
export type KeyKind = (typeof keyKinds)[number];

export function kindOf(key: string): KeyKind {
  if (key.startsWith('MS_')) return 'Mouse';
  if (key.startsWith('KB_NUM_')) return 'Numpad';
  return key.startsWith('KB_') ? 'Keyboard' : 'Buttons';
}

/**
 * Removes the key if it's in the list, or else adds it. If the list gets longer than `limit`, the oldest key is
 * dropped.
 */
export function toggleKey(keys: readonly string[], key: string, limit: number): string[] {
  const index = keys.indexOf(key);
  const isChosen = index >= 0;
  return isChosen ? keys.toSpliced(index, 1) : [...keys, key].slice(-limit);
}
