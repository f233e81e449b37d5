import type { Slot } from '#common/records/profile.ts';
import { utf8BytesToStr } from '#common/bytes.ts';
import { AUDIO, imageLength, slotOf, type CommandType, type Protocol } from './protocol.ts';

type Bytes = Readonly<ArrayLike<number>>;

const offsetOf = (reply: Bytes): number => reply[3]! * 256 + reply[4]!;

const endsImage = (reply: Bytes, protocol: Protocol): boolean =>
  offsetOf(reply) + reply[5]! === imageLength(protocol, slotOf(reply[2]) ?? 1);

/** Such a reply says that something was taken, or that the controller was too busy for it. */
export const ACKNOWLEDGED = 6;
export const isBusy = (reply: Bytes): boolean => reply[1] === ACKNOWLEDGED && reply[2] === 1;

export function getCommandType(reply: Bytes, protocol: Protocol): CommandType {
  const type = protocol.replies[reply[1]!] ?? 'Unknow';
  if (isBusy(reply)) return 'AckWithBusy';
  if (type !== 'ReadProfileAck') return type;
  if (offsetOf(reply) === AUDIO.offset && reply[5] === AUDIO.length) return 'ReadAudioAck';
  return endsImage(reply, protocol) ? 'ReadProfileComplete' : type;
}

/** The part of an image that a reply brings, or that a written report took along. */
export const imagePart = (report: Bytes): { slot: Slot | undefined; offset: number; bytes: number[] } => ({
  slot: slotOf(report[2]),
  offset: offsetOf(report),
  bytes: Array.from(report).slice(6, 6 + report[5]!),
});

/** What the controller changed by itself; nothing when it only made another slot the active one. */
export function changedRange(
  reply: Bytes,
  protocol: Protocol,
): { slot: Slot; offset: number; length: number } | undefined {
  const slot = slotOf(reply[2]);
  if (!slot) return undefined;
  const offset = offsetOf(reply);
  const rest = Math.max(imageLength(protocol, slot) - offset, 0);
  return { slot, offset, length: Math.min(reply[5]! * 256 + reply[6]!, rest) };
}

/** "105" is 1.0.5 */
const versionIn = (bytes: Bytes): string =>
  utf8BytesToStr(bytes)
    .match(/[^\s\p{Cc}]/gu)
    ?.join('.') ?? '';

export const resolveFwVersion = (reply: Uint8Array): { fwVersion: string; dongleVersion: string } => ({
  fwVersion: versionIn(reply.subarray(4, 9)),
  dongleVersion: versionIn(reply.subarray(12, 17)),
});

/** The codes of reports that are answered by a reply of their own, and of these replies. */
const answers: Readonly<Record<number, number>> = { 4: 5, 9: 10, 11: 12, 13: 14, 16: 17 };
const ownReplies = new Set(Object.values(answers));
/** These also name the part of an image that they bring. */
const parts = new Set([5, 17]);

function kindIn(code: number | undefined, bytes: Bytes): string {
  if (code === undefined) return 'taken';
  return [code, ...(parts.has(code) ? Array.from(bytes).slice(2, 6) : [])].join();
}

/** What kind of reply answers a report. */
export const answerTo = (report: Bytes): string => kindIn(answers[report[1]!], report);

export const kindOf = (reply: Bytes): string =>
  kindIn(ownReplies.has(reply[1]!) ? reply[1] : undefined, reply);
