/** The first bytes of each picture format, in hexadecimal. */
const signatures = { png: '89504e470d0a1a0a', jpeg: 'ffd8ff', bmp: '424d' } as const;
const MAX_SIGNATURE_BYTES = 8;

/** Returns the format of a picture. The file's first bytes tell the format, as the file's name can be wrong. */
export function pictureKind(bytes: Uint8Array): keyof typeof signatures | undefined {
  const firstBytes = Array.from(bytes.subarray(0, MAX_SIGNATURE_BYTES));
  const start = firstBytes.map((byte) => byte.toString(16).padStart(2, '0')).join('');
  const formats = Object.keys(signatures) as (keyof typeof signatures)[];
  return formats.find((format) => start.startsWith(signatures[format]));
}
