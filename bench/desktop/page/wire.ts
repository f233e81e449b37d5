/**
 * Carries values between the program and its page as Electron does: what structuredClone copies arrives,
 * what it refuses fails at the sender. Plain data, nearly all of the traffic, travels as JSON text, anything
 * else as a table of its objects with the raw bytes behind it.
 */
export type Frame = string | Uint8Array<ArrayBuffer>;

/** A value as JSON has it, or the place of its row in the table. */
type Cell = string | number | boolean | null | [row: number];
type Row = [kind: string, ...cells: Cell[]];

const views = {
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
};

const errors = { Error, EvalError, RangeError, ReferenceError, SyntaxError, TypeError, URIError };

const isJsonNumber = (value: number): boolean => Number.isFinite(value) && !Object.is(value, -0);

/** For a copy that structuredClone made. */
function isPlain(value: unknown, depth = 0): boolean {
  if (typeof value === 'number') return isJsonNumber(value);
  if (typeof value !== 'object') return typeof value === 'string' || typeof value === 'boolean';
  if (value === null) return true;
  // A value that holds itself ends here; the table can tell.
  if (depth > 50) return false;
  if (Array.isArray(value)) {
    for (const item of value) if (!isPlain(item, depth + 1)) return false;
    return true;
  }
  if (Object.getPrototypeOf(value) !== Object.prototype) return false;
  for (const key in value) {
    if (!isPlain((value as Record<string, unknown>)[key], depth + 1)) return false;
  }
  return true;
}

export function encode(value: unknown): Frame {
  const copy: unknown = structuredClone(value);
  return isPlain(copy) ? JSON.stringify(copy) : encodeTable(copy);
}

export const decode = (frame: string | Uint8Array): unknown =>
  typeof frame === 'string' ? JSON.parse(frame) : decodeTable(frame);

function encodeTable(root: unknown): Frame {
  const rows: Row[] = [];
  const places = new Map<unknown, [row: number]>();
  const buffers: Uint8Array[] = [];
  let size = 0;

  const bytesRow = (value: ArrayBuffer | ArrayBufferView): Row => {
    const bytes = ArrayBuffer.isView(value)
      ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength)
      : new Uint8Array(value);
    buffers.push(bytes);
    size += bytes.length;
    return [Object.prototype.toString.call(value).slice(8, -1), size - bytes.length, bytes.length];
  };
  const objectRow = (value: object): Row => {
    if (Array.isArray(value)) return ['Array', ...Array.from(value, cell)];
    if (value instanceof Map) return ['Map', ...Array.from([...value].flat(1), cell)];
    if (value instanceof Set) return ['Set', ...Array.from(value, cell)];
    if (value instanceof Date) return ['Date', String(value.getTime())];
    if (value instanceof RegExp) return ['RegExp', value.source, value.flags];
    if (value instanceof Error) return ['Error', value.name, value.message, value.stack ?? ''];
    if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer) return bytesRow(value);
    const row: Row = ['Object'];
    for (const key in value) row.push(key, cell((value as Record<string, unknown>)[key]));
    return row;
  };
  const cell = (value: unknown): Cell => {
    if (typeof value === 'string' || typeof value === 'boolean' || value === null) return value;
    if (typeof value === 'number' && isJsonNumber(value)) return value;
    const known = places.get(value);
    if (known) return known;
    const place: [number] = [rows.push(['Object']) - 1];
    places.set(value, place);
    if (typeof value === 'object') rows[place[0]] = objectRow(value);
    else rows[place[0]] = [typeof value, Object.is(value, -0) ? '-0' : String(value)];
    return place;
  };

  cell(root);
  return join([new TextEncoder().encode(JSON.stringify(rows)), ...buffers], size);
}

function join(pieces: [table: Uint8Array, ...buffers: Uint8Array[]], size: number): Frame {
  const frame = new Uint8Array(4 + pieces[0].length + size);
  new DataView(frame.buffer).setUint32(0, pieces[0].length);
  let end = 4;
  for (const piece of pieces) {
    frame.set(piece, end);
    end += piece.length;
  }
  return frame;
}

function decodeTable(frame: Uint8Array): unknown {
  const start = 4 + new DataView(frame.buffer, frame.byteOffset).getUint32(0);
  const rows = JSON.parse(new TextDecoder().decode(frame.subarray(4, start))) as Row[];
  const made = new Map<number, unknown>();

  const read = (cell: Cell): unknown => {
    if (!Array.isArray(cell)) return cell;
    const [at] = cell;
    if (!made.has(at)) make(rows[at]!, (value) => void made.set(at, value));
    return made.get(at);
  };
  /** Objects are kept before they are filled, because they may hold themselves. */
  const make = ([kind, ...cells]: Row, keep: (value: unknown) => void): void => {
    const [first, second, third] = cells;
    switch (kind) {
      case 'undefined':
        return keep(undefined);
      case 'number':
        return keep(Number(first));
      case 'bigint':
        return keep(BigInt(String(first)));
      case 'Date':
        return keep(new Date(Number(first)));
      case 'RegExp':
        return keep(new RegExp(String(first), String(second)));
      case 'Error': {
        const error = new errors[first as keyof typeof errors](String(second));
        return keep(Object.assign(error, { stack: third }));
      }
      case 'Array': {
        const list: unknown[] = [];
        keep(list);
        for (const cell of cells) list.push(read(cell));
        return;
      }
      case 'Set': {
        const set = new Set();
        keep(set);
        for (const cell of cells) set.add(read(cell));
        return;
      }
      case 'Map': {
        const map = new Map();
        keep(map);
        for (let i = 0; i < cells.length; i += 2) map.set(read(cells[i]!), read(cells[i + 1]!));
        return;
      }
      case 'Object': {
        const record: Record<string, unknown> = {};
        keep(record);
        for (let i = 0; i < cells.length; i += 2) record[cells[i] as string] = read(cells[i + 1]!);
        return;
      }
    }
    const from = frame.byteOffset + start + Number(first);
    const buffer = frame.buffer.slice(from, from + Number(second)) as ArrayBuffer;
    const View = views[kind as keyof typeof views] as new (buffer: ArrayBuffer) => ArrayBufferView;
    keep(View ? new View(buffer) : buffer);
  };
  return read([0]);
}
