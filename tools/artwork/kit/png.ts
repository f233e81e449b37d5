import { crc32, deflateSync } from 'node:zlib';

const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
/** PNG's numbers for kinds of pixels, by their bytes: two are grey and opacity, three are red, green and blue. */
const colourTypes = { 2: 4, 3: 2 } as const;

/** PNG's number for rows that are stored as differences to the row above. Each row begins with such a number. */
const UP_FILTER = 2;

function fourBytes(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

function chunk(type: string, data: Uint8Array): Buffer {
  const typeAndData = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  return Buffer.concat([fourBytes(data.length), typeAndData, fourBytes(crc32(typeAndData))]);
}

interface Bitmap {
  columns: number;
  rows: number;
  pixels: Uint8Array;
  bytesPerPixel: keyof typeof colourTypes;
}

/**
 * Most rows of a picture are like the one above. So only the differences are stored, which can be compressed better.
 */
function encodeRows({ columns, rows, pixels, bytesPerPixel }: Bitmap): Buffer {
  const rowLength = bytesPerPixel * columns;
  const encodedRows = Array.from({ length: rows }, (_, row) => {
    const differences = Buffer.alloc(rowLength);
    for (let index = 0; index < rowLength; index++) {
      const valueAbove = row > 0 ? pixels[(row - 1) * rowLength + index]! : 0;
      // The buffer stores -1 as 255, as PNG requires.
      differences[index] = pixels[row * rowLength + index]! - valueAbove;
    }
    return Buffer.concat([Buffer.of(UP_FILTER), differences]);
  });
  return Buffer.concat(encodedRows);
}

export function encodePng(bitmap: Bitmap): Buffer {
  const { columns, rows, bytesPerPixel } = bitmap;
  const bitsPerChannel = 8;
  // The zeros stand for the usual compression, the usual way to store rows, and no interlacing.
  const methods = [0, 0, 0];
  const format = Buffer.of(bitsPerChannel, colourTypes[bytesPerPixel], ...methods);
  return Buffer.concat([
    signature,
    chunk('IHDR', Buffer.concat([fourBytes(columns), fourBytes(rows), format])),
    chunk('IDAT', deflateSync(encodeRows(bitmap), { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
