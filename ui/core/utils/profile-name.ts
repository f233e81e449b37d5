const encoder = new TextEncoder();

export const utf8Length = (text: string): number => encoder.encode(text).length;

/** Removes whole characters at the end until the name fits into `maxBytes`, as many as controllers can store. */
export function formatProfileNameToAllowLength(name: string, maxBytes = 32): string {
  // Creating the first segmenter takes long, so this doesn't happen when the program starts.
  const characters = Array.from(new Intl.Segmenter().segment(name), ({ segment }) => segment);
  while (characters.length && utf8Length(characters.join('')) > maxBytes) characters.pop();
  return characters.join('');
}
