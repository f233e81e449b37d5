/** Where a key is picked from; also the keys of the pickers' names in the catalogue. */
export const keyKinds = ['Buttons', 'Mouse', 'Keyboard', 'Numpad'] as const;
export type KeyKind = (typeof keyKinds)[number];

export function kindOf(key: string): KeyKind {
  if (key.startsWith('MS_')) return 'Mouse';
  if (key.startsWith('KB_NUM_')) return 'Numpad';
  return key.startsWith('KB_') ? 'Keyboard' : 'Buttons';
}

/** Takes the key out of the choice, or adds it; the oldest one then makes room. */
export function toggled(keys: readonly string[], key: string, limit: number): string[] {
  const place = keys.indexOf(key);
  return place < 0 ? [...keys, key].slice(-limit) : keys.toSpliced(place, 1);
}
