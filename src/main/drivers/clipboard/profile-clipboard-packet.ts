import { gunzipSync, gzipSync } from 'node:zlib';
import { isRecord, isSafeKey, type PlainRecord } from '#common/plain-data.ts';
import { settings } from '../../support/settings.ts';
import { decryptWithPassword, encryptWithPassword } from '../../support/password-cipher.ts';
import { ClipboardFailure } from './clipboard-failure.ts';

/** What a copied text contains. */
interface ProfileClipboardPacket {
  /** The version of this format. */
  v: number;
  appVer: string;
  productType: string;
  /** When the profile was copied, in milliseconds since 1970. */
  ts: number;
  /** What differs from the model's default profile. */
  diff: PlainRecord;
  /** The paths of the settings that the controller hasn't reported. Missing if there are none. */
  untold?: string[];
}

export const schemaVersion = 1;

/** Far longer than any profile. Without this limit, a short text could unpack to gigabytes. */
const MAX_LENGTH = 1024 * 1024;
const MAX_DEPTH = 32;

/** Converts a packet to a text to copy: compressed, encrypted, and with a prefix. */
export function encodePacket(packet: ProfileClipboardPacket): string {
  const compressed = gzipSync(JSON.stringify(packet)).toString('base64');
  const encrypted = encryptWithPassword(compressed, settings.clipboardPassword);
  return settings.clipboardPrefixes[0] + Buffer.from(encrypted, 'hex').toString('base64');
}

/** Reads a text that is being pasted: an encoded packet, or plain JSON. */
export function decodeText(text: string): unknown {
  if (text.length > MAX_LENGTH) throw new ClipboardFailure('DecodeFailed');
  const copied = removeQuotes(text.trim());
  if (!copied) throw new ClipboardFailure('ClipboardEmpty');
  const prefix = settings.clipboardPrefixes.find((knownPrefix) => copied.startsWith(knownPrefix));
  if (!prefix) return parsePlainText(copied);
  const encrypted = copied.slice(prefix.length).trim();
  if (!encrypted) throw new ClipboardFailure('ClipboardCipherEmpty');
  return parse(decrypt(encrypted));
}

/**
 * Finds the changed settings in a decoded text. Without a version, it isn't a packet: then the whole value is the diff,
 * or a complete profile. Only the diff of a packet may be empty.
 */
export function diffIn(decoded: unknown, productType: string): PlainRecord {
  if (!isRecord(decoded)) throw new ClipboardFailure('DecodeFailed');
  if (!Object.keys(decoded).length) throw new ClipboardFailure('DiffMissing');
  if (!Object.hasOwn(decoded, 'v')) return decoded;
  if (decoded.v !== schemaVersion) throw new ClipboardFailure('SchemaVersionInvalid');
  if (decoded.productType && decoded.productType !== productType)
    throw new ClipboardFailure('ProductTypeMismatch');
  if (!isRecord(decoded.diff)) throw new ClipboardFailure('DiffMissing');
  return decoded.diff;
}

/** The paths of the settings that are unknown in the copied profile. Pasting must not change them. */
export const unreportedPathsIn = (decoded: unknown): readonly unknown[] =>
  isRecord(decoded) && Array.isArray(decoded.untold) ? decoded.untold : [];

/** Some programs put quotes around a text when they copy it. */
const removeQuotes = (text: string): string => text.replace(/^"([^]+)"$/, '$1').trim();

function decrypt(encrypted: string): string {
  const hexText = Buffer.from(encrypted, 'base64').toString('hex');
  const compressed = decryptWithPassword(hexText, settings.clipboardPassword);
  return gunzipSync(Buffer.from(compressed, 'base64'), { maxOutputLength: MAX_LENGTH }).toString();
}

function parsePlainText(text: string): unknown {
  try {
    return parse(text);
  } catch (error) {
    throw error instanceof SyntaxError ? new ClipboardFailure('ClipboardPrefixInvalid') : error;
  }
}

function parse(json: string): unknown {
  const parsed: unknown = JSON.parse(json, (key, value: unknown) => (isSafeKey(key) ? value : undefined));
  if (!isNestedWithin(MAX_DEPTH, parsed)) throw new RangeError('Nested too deeply');
  return parsed;
}

const isNestedWithin = (depth: number, value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (depth > 0 && Object.values(value).every((inner) => isNestedWithin(depth - 1, inner)));
