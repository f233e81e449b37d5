/** What each kind of file begins with, in hexadecimal. */
const kinds = { png: '89504e470d0a1a0a', jpeg: 'ffd8ff', bmp: '424d' } as const;
const LONGEST = 8;

/** Of a picture that a controller's screen can show; nothing for any other file, whatever it calls itself. */
export function pictureKind(bytes: Uint8Array): keyof typeof kinds | undefined {
  const start = Array.from(bytes.subarray(0, LONGEST), (byte) => byte.toString(16).padStart(2, '0')).join('');
  return (Object.keys(kinds) as (keyof typeof kinds)[]).find((name) => start.startsWith(kinds[name]));
}
