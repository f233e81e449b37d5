const encoder = new TextEncoder();

export const bytesOf = (text: string): number => encoder.encode(text).length;

/** Controllers keep a name in so many bytes of UTF-8. It is never cut within a character. */
export function formatProfileNameToAllowLength(name: string, maxBytes = 32): string {
  // Made for each name: the first one takes too long for the program's start.
  const characters = Array.from(new Intl.Segmenter().segment(name), ({ segment }) => segment);
  while (characters.length && bytesOf(characters.join('')) > maxBytes) characters.pop();
  return characters.join('');
}
