import type { Slot } from '#common/records/profile.ts';
import { strToAsciiBytes } from '#common/bytes.ts';
import { calibrationParts } from '../../drivers/input/input-model.ts';
import { AUDIO, imageLength, profileNumber, type Protocol } from './protocol.ts';

/** The bytes of one report to a controller. */
export type Report = readonly number[];

/** The most image bytes that one report can hold. */
export const EveryOutPacketLength = 58;
/** The length in bytes of reports that are padded with zeros. */
const PADDED_LENGTH = 64;

/** The codes of reports that hold a range of an image. */
const [WRITE, READ, REFRESH] = [3, 4, 16];

const report = (...bytes: number[]): Report => [15, ...bytes];
const padded = (bytes: Report): Report => [...bytes, ...Array(PADDED_LENGTH - bytes.length).fill(0)];
const highAndLow = (value: number): [number, number] => [value >> 8, value & 255];

/** A report that reads or writes a range of an image. The range has to fit into one report. */
const rangeReport = (command: number, slot: Slot, offset: number, length: number): Report =>
  report(command, profileNumber(slot), ...highAndLow(offset), length);

/** As many reports as it takes for a range of any length. */
function rangeReports(command: number, slot: Slot, offset: number, length: number): Report[] {
  return Array.from({ length: Math.ceil(length / EveryOutPacketLength) }, (_, index) => {
    const start = index * EveryOutPacketLength;
    return rangeReport(command, slot, offset + start, Math.min(EveryOutPacketLength, length - start));
  });
}

/** The controller's own id in a profile image, in letters and digits. */
const DEVICE_ID = { offset: 926, length: 6 };

export const rawHidCommandBuilder = {
  getEnterProfileConfigCommand: (): Report => report(1),
  getExitProfileConfigCommand: (isSaved: boolean): Report => report(2, isSaved ? 1 : 0),

  /** The reports that read a whole image. */
  getReadProfileCommand: (protocol: Protocol, slot: Slot): Report[] =>
    rangeReports(READ, slot, 0, imageLength(protocol, slot)),

  /** The reports that read a range of an image, with another code than those for whole images. */
  getRefreshProfileCommandByOffset: (slot: Slot, offset: number, length: number): Report[] =>
    rangeReports(REFRESH, slot, offset, length).map((header) => [...header, 0, 0]),

  getWriteProfileCommand: (slot: Slot, offset: number, bytes: Report): Report[] =>
    rangeReports(WRITE, slot, offset, bytes.length).map((header, index) => {
      const start = index * EveryOutPacketLength;
      return padded([...header, ...bytes.slice(start, start + EveryOutPacketLength)]);
    }),

  getReadAudioCommand: (slot: Slot): Report => rangeReport(READ, slot, AUDIO.offset, AUDIO.length),
  /** Reads the controller's id and the byte before it. */
  getReadDeviceInfoCommand: (slot: Slot): Report =>
    rangeReport(READ, slot, DEVICE_ID.offset - 1, DEVICE_ID.length + 1),
  getSetDeviceIdCommand: (slot: Slot, id: string): Report => [
    ...rangeReport(WRITE, slot, DEVICE_ID.offset, DEVICE_ID.length),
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
  /** Restarts the controller as a USB drive that takes firmware. */
  getQuickUpdateCommand: (): Report => report(23, 0x55, 0x88),
  getVibrationCommand: (left: number, right: number): Report => report(32, 0x66, 0x55, left, right),
  /** `side`: 0 is left, 1 is right. `direction`: 0 to 3 are left, right, up and down. */
  getStickCenterCommand: (side: number, direction: number, amount = 16): Report =>
    padded(report(226, side, direction, ...highAndLow(amount))),
  getHeartBeatCommand: (mode = 0): Report => report(242, mode),
  getEnterUpgradeModeCommand: (): Report => report(252),
  getSetCalibrationStateCommand: (state: number): Report => report(253, state),
  getCalibrateCommand: (calType: number, calPart?: string): Report =>
    report(254, calType, calibrationParts[calPart as keyof typeof calibrationParts] ?? 0),
};
