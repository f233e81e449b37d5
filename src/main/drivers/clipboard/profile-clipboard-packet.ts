import { gunzipSync, gzipSync } from 'node:zlib';
import { isRecord, isSafeKey, type PlainRecord } from '#common/plain-data.ts';
import { settings } from '../../support/settings.ts';
import { decryptWithPassword, encryptWithPassword } from '../../support/password-cipher.ts';
import { ClipboardFailure } from './clipboard-failure.ts';

interface ProfileClipboardPacket {
  /** Version of this form. */
  v: number;
  appVer: string;
  productType: string;
  /** Milliseconds. */
  ts: number;
  diff: PlainRecord;
  /** Paths of what the controller has not told, if there is any. */
  untold?: string[];
}

export const schemaVersion = 1;

/** Far above any profile; without it, a short text could unpack to gigabytes. */
const LONGEST_TEXT = 1024 * 1024;
const DEEPEST_VALUE = 32;

/** The packet as compressed and encrypted text behind the prefix. */
export function encodePacket(packet: ProfileClipboardPacket): string {
  const compressed = gzipSync(JSON.stringify(packet)).toString('base64');
  const encrypted = encryptWithPassword(compressed, settings.clipboardPassword);
  return settings.clipboardPrefixes[0] + Buffer.from(encrypted, 'hex').toString('base64');
}

/** What a copied text holds: a packet, or plain JSON. */
export function decodeText(text: string): unknown {
  if (text.length > LONGEST_TEXT) throw new ClipboardFailure('DecodeFailed');
  const copied = unquoted(text.trim());
  if (!copied) throw new ClipboardFailure('ClipboardEmpty');
  const prefix = settings.clipboardPrefixes.find((known) => copied.startsWith(known));
  if (!prefix) return parsePlain(copied);
  const encrypted = copied.slice(prefix.length).trim();
  if (!encrypted) throw new ClipboardFailure('ClipboardCipherEmpty');
  return parse(unpack(encrypted));
}

/** A value without a version is itself the difference, or a whole profile. Only a packet may have an empty one. */
export function diffIn(value: unknown, productType: string): PlainRecord {
  if (!isRecord(value)) throw new ClipboardFailure('DecodeFailed');
  if (!Object.keys(value).length) throw new ClipboardFailure('DiffMissing');
  if (!Object.hasOwn(value, 'v')) return value;
  if (value.v !== schemaVersion) throw new ClipboardFailure('SchemaVersionInvalid');
  if (value.productType && value.productType !== productType)
    throw new ClipboardFailure('ProductTypeMismatch');
  if (!isRecord(value.diff)) throw new ClipboardFailure('DiffMissing');
  return value.diff;
}

/** Paths of which the text says nothing, so that they stay as they are. */
export const untoldIn = (value: unknown): readonly unknown[] =>
  isRecord(value) && Array.isArray(value.untold) ? value.untold : [];

/** Some programs copy a text with quotes round it. */
const unquoted = (text: string): string => text.replace(/^"([^]+)"$/, '$1').trim();

function unpack(encrypted: string): string {
  const bytes = Buffer.from(encrypted, 'base64').toString('hex');
  const compressed = decryptWithPassword(bytes, settings.clipboardPassword);
  return gunzipSync(Buffer.from(compressed, 'base64'), { maxOutputLength: LONGEST_TEXT }).toString();
}

function parsePlain(text: string): unknown {
  try {
    return parse(text);
  } catch (error) {
    throw error instanceof SyntaxError ? new ClipboardFailure('ClipboardPrefixInvalid') : error;
  }
}

function parse(text: string): unknown {
  const value: unknown = JSON.parse(text, (key, held: unknown) => (isSafeKey(key) ? held : undefined));
  if (!isWithin(DEEPEST_VALUE, value)) throw new RangeError('Nested too deeply');
  return value;
}

const isWithin = (depth: number, value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (depth > 0 && Object.values(value).every((held) => isWithin(depth - 1, held)));
