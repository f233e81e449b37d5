const encoder = new TextEncoder();

export const utf8Length = (text: string): number => encoder.encode(text).length;

/** Shortens a name to the bytes of UTF-8 that a controller can store. Only whole characters are removed. */
export function formatProfileNameToAllowLength(name: string, maxBytes = 32): string {
  // Not created once for the module, as creating the first segmenter would slow down the program's start.
  const characters = Array.from(new Intl.Segmenter().segment(name), ({ segment }) => segment);
  while (characters.length && utf8Length(characters.join('')) > maxBytes) characters.pop();
  return characters.join('');
}
