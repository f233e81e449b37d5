const encoder = new TextEncoder();
const segmenter = new Intl.Segmenter();

/** Controllers keep a name in so many bytes of UTF-8. It is never cut within a character. */
export function formatProfileNameToAllowLength(name: string, maxBytes = 32): string {
  const characters = Array.from(segmenter.segment(name), ({ segment }) => segment);
  while (encoder.encode(characters.join('')).length > maxBytes) characters.pop();
  return characters.join('');
}
