import type { Slot } from '#common/records/profile.ts';
import { utf8BytesToStr } from '#common/bytes.ts';
import { AUDIO, imageLength, slotOf, type CommandType, type Protocol } from './protocol.ts';

type Bytes = Readonly<ArrayLike<number>>;

/** Returns the number in two bytes. The high byte comes first: [0x12, 0x34] is 0x1234. */
const wordAt = (bytes: Bytes, at: number): number => bytes[at]! * 256 + bytes[at + 1]!;

// Reports in both directions begin with an id and a code. If they are about an image, its slot follows, and then the
// offset, the length and the bytes of a range.
const codeOf = (report: Bytes): number => report[1]!;
const imageSlotOf = (report: Bytes): Slot | undefined => slotOf(report[2]);
const offsetOf = (report: Bytes): number => wordAt(report, 3);
const lengthOf = (report: Bytes): number => report[5]!;
const IMAGE_BYTES_AT = 6;

/** Whether the reply holds the last part of an image. */
function endsImage(reply: Bytes, protocol: Protocol): boolean {
  // Only the image of the lights has another length, so an unknown slot counts as slot 1.
  const slot = imageSlotOf(reply) ?? 1;
  return offsetOf(reply) + lengthOf(reply) === imageLength(protocol, slot);
}

/** The code of replies that only tell whether the controller has accepted a report, or was too busy. */
export const RECEIPT = 6;
const BUSY = 1;
/** True if the controller was too busy to accept a report. */
export const isBusy = (reply: Bytes): boolean => codeOf(reply) === RECEIPT && reply[2] === BUSY;

/** Returns the type of a reply. Most types have a code of their own. */
export function getCommandType(reply: Bytes, protocol: Protocol): CommandType {
  if (isBusy(reply)) return 'AckWithBusy';
  const type = protocol.replies[codeOf(reply)] ?? 'Unknow';
  const isImagePart = type === 'ReadProfileAck';
  if (!isImagePart) return type;
  // The sound settings can also be read alone. When a whole image is read, no part begins and ends exactly where they
  // do.
  const isSoundSettings = offsetOf(reply) === AUDIO.offset && lengthOf(reply) === AUDIO.length;
  if (isSoundSettings) return 'ReadAudioAck';
  return endsImage(reply, protocol) ? 'ReadProfileComplete' : 'ReadProfileAck';
}

/** The part of an image in a reply to a read, or in a report that writes. */
export const imagePart = (report: Bytes): { slot: Slot | undefined; offset: number; bytes: number[] } => ({
  slot: imageSlotOf(report),
  offset: offsetOf(report),
  bytes: Array.from(report).slice(IMAGE_BYTES_AT, IMAGE_BYTES_AT + lengthOf(report)),
});

/** The length of the range in an announcement. Unlike in replies, it has two bytes. */
const announcedLengthOf = (announcement: Bytes): number => wordAt(announcement, 5);

/**
 * Returns the part of an image that the player has changed, as the controller has announced it. Returns undefined if
 * the announcement is about a switch to another slot.
 */
export function changedRange(
  announcement: Bytes,
  protocol: Protocol,
): { slot: Slot; offset: number; length: number } | undefined {
  const slot = imageSlotOf(announcement);
  // If the player has switched to another slot, the announcement has a number that no slot has.
  if (!slot) return undefined;
  const offset = offsetOf(announcement);
  const lengthToEnd = Math.max(imageLength(protocol, slot) - offset, 0);
  return { slot, offset, length: Math.min(announcedLengthOf(announcement), lengthToEnd) };
}

/**
 * Returns the firmware version in a reply. The controller sends only its digits: "105" is 1.0.5. Spaces and NULs are
 * ignored.
 */
function versionIn(bytes: Bytes): string {
  const digits = utf8BytesToStr(bytes).match(/[^\s\p{Cc}]/gu) ?? [];
  return digits.join('.');
}

export const resolveFwVersion = (reply: Uint8Array): { fwVersion: string; dongleVersion: string } => ({
  fwVersion: versionIn(reply.subarray(4, 9)),
  dongleVersion: versionIn(reply.subarray(12, 17)),
});

/**
 * The code of the reply that a report gets, by the report's code. Reports that aren't listed get a `RECEIPT`, or a reply
 * that counts as one.
 */
const replyCodes: Readonly<Record<number, number>> = { 4: 5, 9: 10, 11: 12, 13: 14, 16: 17 };
const distinctReplyCodes = new Set(Object.values(replyCodes));
/** The codes of replies that hold a range of an image. They repeat its slot, offset and length from the report. */
const imageReplyCodes = new Set([5, 17]);

/**
 * Returns the same text for all replies that can't be told apart. `replyCode` is undefined for a receipt. `report` can
 * be the reply or the report that causes it, as both name the same range of an image.
 */
function replyKind(replyCode: number | undefined, report: Bytes): string {
  if (replyCode === undefined) return 'receipt';
  const rangeBytes = imageReplyCodes.has(replyCode) ? Array.from(report).slice(2, IMAGE_BYTES_AT) : [];
  return [replyCode, ...rangeBytes].join();
}

/** The kind of reply that a report gets. `kindOfReply` returns the same text for such a reply. */
export const replyKindFor = (report: Bytes): string => replyKind(replyCodes[codeOf(report)], report);

/** The kind of a reply that has come, to compare with `replyKindFor`. */
export function kindOfReply(reply: Bytes): string {
  const code = codeOf(reply);
  return replyKind(distinctReplyCodes.has(code) ? code : undefined, reply);
}
