import { crc32, deflateSync } from 'node:zlib';

const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
/** By its bytes a point, how a picture is stored: grey and how much it covers, or a colour. Eight bits each. */
const kinds = { 2: 4, 3: 2 } as const;

function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const ends = Buffer.alloc(8);
  ends.writeUInt32BE(data.length, 0);
  ends.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([ends.subarray(0, 4), body, ends.subarray(4)]);
}

/** A picture from its points, row by row. */
export function png(columns: number, rows: number, points: Uint8Array, size: keyof typeof kinds): Buffer {
  const head = Buffer.alloc(13);
  head.writeUInt32BE(columns, 0);
  head.writeUInt32BE(rows, 4);
  head.set([8, kinds[size]], 8);
  const width = size * columns;
  // Neighbours are alike, so each row is stored as its difference to the one above.
  const lines = Array.from({ length: rows }, (_, row) => {
    const line = Buffer.alloc(1 + width, 2);
    for (let at = 0; at < width; at++)
      line[1 + at] = points[row * width + at]! - (row ? points[(row - 1) * width + at]! : 0);
    return line;
  });
  return Buffer.concat([
    signature,
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(Buffer.concat(lines), { level: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}
