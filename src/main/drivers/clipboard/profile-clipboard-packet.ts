import { gunzipSync, gzipSync } from 'node:zlib';
import { isPlainObject, isSafeKey, type PlainObject } from '#common/plain-data.ts';
import { makerConstants } from '../../support/maker-constants.ts';
import { decryptWithPassword, encryptWithPassword } from '../../support/password-cipher.ts';
import { ClipboardFailure } from './clipboard-failure.ts';

/** What a copied text contains: this packet as JSON, compressed and encrypted. */
interface ProfileClipboardPacket {
  /** The version of the packet's format. */
  v: number;
  appVer: string;
  productType: string;
  /** When the profile was copied, in milliseconds since 1970. */
  ts: number;
  /** The settings that differ from the model's default profile. */
  diff: PlainObject;
  /** The paths of settings that the controller hadn't reported, such as "Sticks.Right". Pasting doesn't change them. */
  untold?: string[];
}

export const schemaVersion = 1;

/** The longest accepted text, also after unpacking: a short text could otherwise unpack to gigabytes. */
const MAX_LENGTH = 1024 * 1024;
const MAX_DEPTH = 32;

export function encodePacket(packet: ProfileClipboardPacket): string {
  const compressed = gzipSync(JSON.stringify(packet)).toString('base64');
  const encryptedHex = encryptWithPassword(compressed, makerConstants.clipboardPassword);
  // Players keep and share copied texts, so this format can't change.
  const encrypted = Buffer.from(encryptedHex, 'hex').toString('base64');
  return makerConstants.clipboardPrefixes[0] + encrypted;
}

/** Returns the contents of a copied text: a packet from `encodePacket`, or plain JSON. Throws at anything else. */
export function decodeText(text: string): unknown {
  if (text.length > MAX_LENGTH) throw new ClipboardFailure('DecodeFailed');
  const copied = removeSpacesAndQuotes(text);
  if (!copied) throw new ClipboardFailure('ClipboardEmpty');
  const prefix = makerConstants.clipboardPrefixes.find((knownPrefix) => copied.startsWith(knownPrefix));
  if (!prefix) return parseUnencryptedText(copied);
  const encrypted = copied.slice(prefix.length).trim();
  if (!encrypted) throw new ClipboardFailure('ClipboardCipherEmpty');
  return parseJson(decryptJson(encrypted));
}

/** Returns the copied settings. Throws if a packet is from another model than `targetModel`, or has another version. */
export function diffIn(decoded: unknown, targetModel: string): PlainObject {
  if (!isPlainObject(decoded)) throw new ClipboardFailure('DecodeFailed');
  if (!Object.keys(decoded).length) throw new ClipboardFailure('DiffMissing');
  const isPacket = Object.hasOwn(decoded, 'v');
  // Plain JSON can also be the settings without a packet: a diff, or a complete profile.
  if (!isPacket) return decoded;
  if (decoded.v !== schemaVersion) throw new ClipboardFailure('SchemaVersionInvalid');
  if (decoded.productType && decoded.productType !== targetModel)
    throw new ClipboardFailure('ProductTypeMismatch');
  if (!isPlainObject(decoded.diff)) throw new ClipboardFailure('DiffMissing');
  return decoded.diff;
}

/** Returns the packet's `untold`: the paths of settings that the controller hadn't reported when they were copied. */
export const unreportedPathsIn = (decoded: unknown): readonly unknown[] =>
  isPlainObject(decoded) && Array.isArray(decoded.untold) ? decoded.untold : [];

/** Removes the spaces and quotes that some programs put around a text when they copy it. */
const removeSpacesAndQuotes = (text: string): string =>
  text
    .trim()
    .replace(/^"(.+)"$/s, '$1')
    .trim();

/** Returns the JSON that `encodePacket` has compressed and encrypted. */
function decryptJson(encrypted: string): string {
  const encryptedHex = Buffer.from(encrypted, 'base64').toString('hex');
  const compressed = decryptWithPassword(encryptedHex, makerConstants.clipboardPassword);
  return gunzipSync(Buffer.from(compressed, 'base64'), { maxOutputLength: MAX_LENGTH }).toString();
}

/** Reads a text without a prefix. If it isn't JSON, the player has copied it from another program. */
function parseUnencryptedText(text: string): unknown {
  try {
    return parseJson(text);
  } catch (error) {
    const isNoJson = error instanceof SyntaxError;
    throw isNoJson ? new ClipboardFailure('ClipboardPrefixInvalid') : error;
  }
}

/** Parses JSON that can come from anywhere. Drops unsafe keys, and throws if objects are nested too deeply. */
function parseJson(json: string): unknown {
  const parsed: unknown = JSON.parse(json, (key, value: unknown) => (isSafeKey(key) ? value : undefined));
  if (!isNestedWithin(MAX_DEPTH, parsed)) throw new RangeError('Nested too deeply');
  return parsed;
}

/** True if at most `depth` objects and lists are nested in each other. */
function isNestedWithin(depth: number, value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return true;
  return depth > 0 && Object.values(value).every((inner) => isNestedWithin(depth - 1, inner));
}
