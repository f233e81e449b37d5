import { crc32, deflateSync } from 'node:zlib';

const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
/** Eight bits each for the grey and for how much it covers. */
const greyWithAlpha = [8, 4, 0, 0, 0];

function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const ends = Buffer.alloc(8);
  ends.writeUInt32BE(data.length, 0);
  ends.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([ends.subarray(0, 4), body, ends.subarray(4)]);
}

/** A grey picture from two bytes a point, row by row. */
export function greyPng(columns: number, rows: number, points: Uint8Array): Buffer {
  const head = Buffer.alloc(8);
  head.writeUInt32BE(columns, 0);
  head.writeUInt32BE(rows, 4);
  const width = 2 * columns;
  // Neighbours are alike, so each row is stored as its difference to the one above.
  const lines = Array.from({ length: rows }, (_, row) => {
    const line = Buffer.alloc(1 + width, 2);
    for (let at = 0; at < width; at++)
      line[1 + at] = points[row * width + at]! - (row ? points[(row - 1) * width + at]! : 0);
    return line;
  });
  return Buffer.concat([
    signature,
    chunk('IHDR', Buffer.concat([head, Buffer.from(greyWithAlpha)])),
    chunk('IDAT', deflateSync(Buffer.concat(lines), { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
