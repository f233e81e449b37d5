import { crc32, deflateSync } from 'node:zlib';

/** The first bytes of every PNG file. */
const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
/** PNG's codes for the colour type, by the bytes per pixel: 2 for grey and opacity, or 3 for red, green and blue. */
const colourTypes = { 2: 4, 3: 2 } as const;

/** A part of a PNG file: its length and type, the data, and a checksum. */
function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const lengthAndChecksum = Buffer.alloc(8);
  lengthAndChecksum.writeUInt32BE(data.length, 0);
  lengthAndChecksum.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([lengthAndChecksum.subarray(0, 4), body, lengthAndChecksum.subarray(4)]);
}

/** Makes a PNG file of pixels, which come row by row. */
export function png(
  columns: number,
  rows: number,
  pixels: Uint8Array,
  bytesPerPixel: keyof typeof colourTypes,
): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(columns, 0);
  header.writeUInt32BE(rows, 4);
  header.set([8, colourTypes[bytesPerPixel]], 8);
  const rowLength = bytesPerPixel * columns;
  // Rows are similar to the one above, so storing only the difference makes the file smaller.
  const lines = Array.from({ length: rows }, (_, row) => {
    // The first byte says how the row is stored: 2 is the difference to the row above.
    const line = Buffer.alloc(1 + rowLength, 2);
    for (let at = 0; at < rowLength; at++)
      line[1 + at] = pixels[row * rowLength + at]! - (row ? pixels[(row - 1) * rowLength + at]! : 0);
    return line;
  });
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(lines), { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
