import type { Slot } from '#common/records/profile.ts';
import { utf8BytesToStr } from '#common/bytes.ts';
import { AUDIO, imageLength, slotOf, type CommandType, type Protocol } from './protocol.ts';

type Bytes = Readonly<ArrayLike<number>>;

/**
 * In a reply about an image, byte 1 is the code, 2 is the slot's number, 3 and 4 are the offset, and 5 is the length.
 * The bytes of the image begin at 6.
 */
const offsetOf = (reply: Bytes): number => reply[3]! * 256 + reply[4]!;

const endsImage = (reply: Bytes, protocol: Protocol): boolean =>
  offsetOf(reply) + reply[5]! === imageLength(protocol, slotOf(reply[2]) ?? 1);

/** The code of a reply that accepts a report, or refuses it because the controller is busy. */
export const ACKNOWLEDGED = 6;
export const isBusy = (reply: Bytes): boolean => reply[1] === ACKNOWLEDGED && reply[2] === 1;

export function getCommandType(reply: Bytes, protocol: Protocol): CommandType {
  const type = protocol.replies[reply[1]!] ?? 'Unknow';
  if (isBusy(reply)) return 'AckWithBusy';
  if (type !== 'ReadProfileAck') return type;
  if (offsetOf(reply) === AUDIO.offset && reply[5] === AUDIO.length) return 'ReadAudioAck';
  return endsImage(reply, protocol) ? 'ReadProfileComplete' : type;
}

/** The part of an image in a reply to a read, or in a report that writes it. */
export const imagePart = (report: Bytes): { slot: Slot | undefined; offset: number; bytes: number[] } => ({
  slot: slotOf(report[2]),
  offset: offsetOf(report),
  bytes: Array.from(report).slice(6, 6 + report[5]!),
});

/**
 * The range that was changed on the controller, with two bytes for its length. Undefined if the reply only announces
 * another active slot.
 */
export function changedRange(
  reply: Bytes,
  protocol: Protocol,
): { slot: Slot; offset: number; length: number } | undefined {
  const slot = slotOf(reply[2]);
  if (!slot) return undefined;
  const offset = offsetOf(reply);
  const lengthToEnd = Math.max(imageLength(protocol, slot) - offset, 0);
  return { slot, offset, length: Math.min(reply[5]! * 256 + reply[6]!, lengthToEnd) };
}

/** Puts a dot between the characters: "105" is version 1.0.5. */
const versionIn = (bytes: Bytes): string =>
  utf8BytesToStr(bytes)
    .match(/[^\s\p{Cc}]/gu)
    ?.join('.') ?? '';

export const resolveFwVersion = (reply: Uint8Array): { fwVersion: string; dongleVersion: string } => ({
  fwVersion: versionIn(reply.subarray(4, 9)),
  dongleVersion: versionIn(reply.subarray(12, 17)),
});

/** By the code of a report, the code of its reply. All other reports get the same reply, `ACKNOWLEDGED`. */
const replyCodes: Readonly<Record<number, number>> = { 4: 5, 9: 10, 11: 12, 13: 14, 16: 17 };
const distinctReplies = new Set(Object.values(replyCodes));
/** Replies that hold a part of an image. They repeat its slot, offset and length from the report. */
const imageReplies = new Set([5, 17]);

function kindOf(replyCode: number | undefined, bytes: Bytes): string {
  if (replyCode === undefined) return 'acknowledged';
  const range = imageReplies.has(replyCode) ? Array.from(bytes).slice(2, 6) : [];
  return [replyCode, ...range].join();
}

/** The kind of reply that a report gets. Two replies of the same kind can't be told apart. */
export const replyKindFor = (report: Bytes): string => kindOf(replyCodes[report[1]!], report);

export const kindOfReply = (reply: Bytes): string =>
  kindOf(distinctReplies.has(reply[1]!) ? reply[1] : undefined, reply);
