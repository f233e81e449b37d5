import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { keyCodecs, type KeyCodec } from './key-codes.ts';

/** The first byte of input reports. All other reports are replies and announcements. */
export const GamepadKeyStateReportId = 18;

const ShiftProfileNumber = 5;
const LightProfileNumber = 32;

/** The number that stands for a slot in reports. */
export function profileNumber(slot: Slot): number {
  if (slot === 'Shift') return ShiftProfileNumber;
  return slot === 'Light' ? LightProfileNumber : Number(slot);
}

export function slotOf(number: number | undefined): Slot | undefined {
  if (number === ShiftProfileNumber) return 'Shift';
  if (number === LightProfileNumber) return 'Light';
  return [1, 2, 3, 4].includes(number!) ? (number as ProfileSlot) : undefined;
}

const replies = {
  1: 'EnterProfileConfig',
  2: 'ExitProfileConfig',
  3: 'WriteProfile',
  4: 'ReadProfile',
  5: 'ReadProfileAck',
  6: 'Ack',
  7: 'SwitchProfile',
  8: 'WriteProfileToEEPRom',
  9: 'ReadFirmwareVersion',
  10: 'ReadFirmwareVersionAck',
  11: 'ReadCurrentProfile',
  12: 'ReadCurrentProfileAck',
  13: 'ReadRGB',
  14: 'ReadRGBAck',
  15: 'ProfileChanged',
  16: 'RefreshProfile',
  17: 'RefreshProfileAck',
  18: 'WriteEEPRom',
  19: 'WriteEEPRomAck',
  20: 'ReadEEPRom',
  21: 'ReadEEPRomAck',
  240: 'Download',
  241: 'DownloadAck',
  242: 'HeartBeat',
  243: 'ReadKeyStatus',
  244: 'ReadKeyStatusAck',
  252: 'RequestToUpgrade',
} as const;

/** The types of replies. Those without a row in `replies` depend on the family, or on more than the reply's code. */
export type CommandType =
  | (typeof replies)[keyof typeof replies]
  | 'ReadProfileComplete'
  | 'ReadAudioAck'
  | 'AckWithBusy'
  | 'UsbModeChange'
  | 'SetStickCenterAck'
  | 'MacroStatusAck'
  | 'Unknow';

/** How the protocol of one family differs from that of the others. */
export interface Protocol {
  /** The length of a profile image, in bytes. */
  readonly EveryPacketLength: number;
  /** The length of a light image, in bytes. */
  readonly LightProfilePacketLength: number;
  readonly replies: Readonly<Record<number, CommandType>>;
  readonly keys: KeyCodec;
  /** The number that stands for a key in the command that records its macro. */
  readonly macroKey: (name: string) => number;
}

export const protocols = {
  V6: {
    EveryPacketLength: 680,
    LightProfilePacketLength: 635,
    replies,
    keys: keyCodecs.V6,
    macroKey: (name) => (name === 'FR1' ? 2 : 1),
  },
  Z9CE: {
    EveryPacketLength: 1935,
    LightProfilePacketLength: 102,
    replies: { ...replies, 224: 'UsbModeChange', 227: 'SetStickCenterAck' },
    keys: keyCodecs.Z9CE,
    macroKey: keyCodecs.Z9CE.getKeyMapValue,
  },
  H5ProCE: {
    EveryPacketLength: 1070,
    LightProfilePacketLength: 165,
    replies: { ...replies, 224: 'UsbModeChange', 227: 'SetStickCenterAck' },
    keys: keyCodecs.H5ProCE,
    macroKey: keyCodecs.H5ProCE.getKeyMapValue,
  },
  W4_8K: {
    EveryPacketLength: 1408,
    LightProfilePacketLength: 229,
    replies: { ...replies, 23: 'MacroStatusAck', 24: 'ReadRGBAck', 224: 'UsbModeChange' },
    keys: keyCodecs.W4_8K,
    macroKey: keyCodecs.W4_8K.getKeyMapValue,
  },
} satisfies Record<string, Protocol>;

/** The protocol of the oldest controllers. No driver supports them. */
export const legacyProtocolValues: Protocol = {
  ...protocols.H5ProCE,
  LightProfilePacketLength: 129,
  replies,
};

/** Where a profile image holds the sound settings, which can be read separately. */
export const AUDIO = { offset: 40, length: 5 };

export const imageLength = (protocol: Protocol, slot: Slot): number =>
  slot === 'Light' ? protocol.LightProfilePacketLength : protocol.EveryPacketLength;
