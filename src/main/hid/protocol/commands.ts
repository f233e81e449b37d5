import type { Slot } from '#common/records/profile.ts';
import { strToAsciiBytes } from '#common/bytes.ts';
import { calibrationParts } from '../../drivers/input/input-model.ts';
import { AUDIO, imageLength, profileNumber, type Protocol } from './protocol.ts';

/** The bytes of one report to a controller. */
export type Report = readonly number[];

/** Image bytes that one report holds. */
export const EveryOutPacketLength = 58;
const LONG_REPORT = 64;

const report = (...bytes: number[]): Report => [15, ...bytes];
const padded = (bytes: Report): Report => [...bytes, ...Array(LONG_REPORT - bytes.length).fill(0)];
const highAndLow = (value: number): [number, number] => [value >> 8, value & 255];

/** What to do with which bytes of an image. */
const reportOfPart = (command: number, slot: Slot, offset: number, length: number): Report =>
  report(command, profileNumber(slot), ...highAndLow(offset), length);

/** One report for every part of the range. */
function reportsOfRange(command: number, slot: Slot, offset: number, length: number): Report[] {
  return Array.from({ length: Math.ceil(length / EveryOutPacketLength) }, (_, index) => {
    const done = index * EveryOutPacketLength;
    return reportOfPart(command, slot, offset + done, Math.min(EveryOutPacketLength, length - done));
  });
}

/** Where a controller has its own id, in letters and digits. */
const DEVICE_ID = { offset: 926, length: 6 };

export const rawHidCommandBuilder = {
  getEnterProfileConfigCommand: (): Report => report(1),
  getExitProfileConfigCommand: (isSaved: boolean): Report => report(2, isSaved ? 1 : 0),

  /** All reads of one image. */
  getReadProfileCommand: (protocol: Protocol, slot: Slot): Report[] =>
    reportsOfRange(4, slot, 0, imageLength(protocol, slot)),

  getRefreshProfileCommandByOffset: (slot: Slot, offset: number, length: number): Report[] =>
    reportsOfRange(16, slot, offset, length).map((header) => [...header, 0, 0]),

  getWriteProfileCommand: (slot: Slot, offset: number, bytes: Report): Report[] =>
    reportsOfRange(3, slot, offset, bytes.length).map((header, index) => {
      const from = index * EveryOutPacketLength;
      return padded([...header, ...bytes.slice(from, from + EveryOutPacketLength)]);
    }),

  getReadAudioCommand: (slot: Slot): Report => reportOfPart(4, slot, AUDIO.offset, AUDIO.length),
  /** The id, and the byte before it. */
  getReadDeviceInfoCommand: (slot: Slot): Report =>
    reportOfPart(4, slot, DEVICE_ID.offset - 1, DEVICE_ID.length + 1),
  getSetDeviceIdCommand: (slot: Slot, id: string): Report => [
    ...reportOfPart(3, slot, DEVICE_ID.offset, DEVICE_ID.length),
    ...strToAsciiBytes(id).slice(0, DEVICE_ID.length),
  ],

  getSwitchProfileCommand: (slot: Slot): Report => report(7, profileNumber(slot)),
  getReadFWVersionCommand: (): Report => report(9),
  getReadCurrentProfileCommand: (): Report => report(11),
  getReadRGBCommand: (): Report => report(13),
  getSetLightStatusCommand: (playing: boolean, frameIndex = 0): Report =>
    report(13, playing ? 1 : 0, frameIndex),
  getSetMacroStatusCommand: (protocol: Protocol, keyName: string, state: number): Report =>
    report(22, protocol.macroKey(keyName), state),
  /** The controller comes back as a drive that takes firmware. */
  getQuickUpdateCommand: (): Report => report(23, 0x55, 0x88),
  getVibrationCommand: (left: number, right: number): Report => report(32, 0x66, 0x55, left, right),
  /** Sides and directions count in the order left, right, up, down. */
  getStickCenterCommand: (side: number, direction: number, amount = 16): Report =>
    padded(report(226, side, direction, ...highAndLow(amount))),
  getHeartBeatCommand: (mode = 0): Report => report(242, mode),
  getEnterUpgradeModeCommand: (): Report => report(252),
  getSetCalibrationStateCommand: (state: number): Report => report(253, state),
  getCalibrateCommand: (calType: number, calPart?: string): Report =>
    report(254, calType, calibrationParts[calPart as keyof typeof calibrationParts] ?? 0),
};
