const known = new Map<string, unknown>();

/** What takes long to make, and is the same for all pictures with the same key. */
export function remembered<Thing>(key: unknown, make: () => Thing): Thing {
  const text = JSON.stringify(key);
  if (!known.has(text)) known.set(text, make());
  return known.get(text) as Thing;
}
