/** The kinds of keys. Each has its own tab, for which the texts and the catalogue use the same name. */
export const keyKinds = ['Buttons', 'Mouse', 'Keyboard', 'Numpad'] as const;
export type KeyKind = (typeof keyKinds)[number];

export function kindOf(key: string): KeyKind {
  if (key.startsWith('MS_')) return 'Mouse';
  if (key.startsWith('KB_NUM_')) return 'Numpad';
  return key.startsWith('KB_') ? 'Keyboard' : 'Buttons';
}

/** Removes a key from the list, or adds it. If the list is full, the oldest key is dropped for the new one. */
export function toggleKey(keys: readonly string[], key: string, limit: number): string[] {
  const index = keys.indexOf(key);
  return index < 0 ? [...keys, key].slice(-limit) : keys.toSpliced(index, 1);
}
