import type { Slot } from '#common/records/profile.ts';
import { strToAsciiBytes } from '#common/bytes.ts';
import { calibrationParts } from '../../drivers/input/input-model.ts';
import { AUDIO, imageLength, profileNumber, type Protocol } from './protocol.ts';

export type Report = readonly number[];

/** The most image bytes that one report can hold. */
export const EveryOutPacketLength = 58;
const MAX_BYTES_PER_REPORT = EveryOutPacketLength;
/** Some commands need reports of this length, in bytes. */
const PADDED_LENGTH = 64;

/** The first byte of all reports to a controller. */
const REPORT_ID = 15;
/** These commands write or read a range of an image. `REFRESH` also reads, but gets another reply. */
const [WRITE, READ, REFRESH] = [3, 4, 16];

const report = (command: number, ...parameters: number[]): Report => [REPORT_ID, command, ...parameters];
/** Adds zeros to a report, for commands that need a fixed length. */
const padded = (bytes: Report): Report => [...bytes, ...Array(PADDED_LENGTH - bytes.length).fill(0)];
const highAndLow = (value: number): [high: number, low: number] => [value >> 8, value & 255];

/** Creates a report that reads or writes a range of an image. If it writes, the caller adds the new bytes. */
const rangeReport = (command: number, slot: Slot, offset: number, length: number): Report =>
  report(command, profileNumber(slot), ...highAndLow(offset), length);

/** Creates the reports that read or write a range of any length. Each report covers as many image bytes as possible. */
function rangeReports(command: number, slot: Slot, offset: number, length: number): Report[] {
  const reports: Report[] = [];
  const end = offset + length;
  for (let partOffset = offset; partOffset < end; partOffset += MAX_BYTES_PER_REPORT) {
    const partLength = Math.min(MAX_BYTES_PER_REPORT, end - partOffset);
    reports.push(rangeReport(command, slot, partOffset, partLength));
  }
  return reports;
}

/** Where a profile image holds the controller's own id, in ASCII. No driver uses the id yet. */
const DEVICE_ID = { offset: 926, length: 6 };

/** Creates the report for each command. Bytes such as 0x55 are constant parts of a command. */
export const rawHidCommandBuilder = {
  getEnterProfileConfigCommand: (): Report => report(1),
  getExitProfileConfigCommand: (isSaved: boolean): Report => report(2, isSaved ? 1 : 0),

  getReadProfileCommand: (protocol: Protocol, slot: Slot): Report[] =>
    rangeReports(READ, slot, 0, imageLength(protocol, slot)),

  /** Reads any range of an image. The replies can be told from those to `getReadProfileCommand`. */
  getRefreshProfileCommandByOffset: (slot: Slot, offset: number, length: number): Report[] =>
    rangeReports(REFRESH, slot, offset, length).map((partReport) => [...partReport, 0, 0]),

  getWriteProfileCommand: (slot: Slot, offset: number, bytes: readonly number[]): Report[] =>
    rangeReports(WRITE, slot, offset, bytes.length).map((partReport, index) => {
      const start = index * MAX_BYTES_PER_REPORT;
      return padded([...partReport, ...bytes.slice(start, start + MAX_BYTES_PER_REPORT)]);
    }),

  getReadAudioCommand: (slot: Slot): Report => rangeReport(READ, slot, AUDIO.offset, AUDIO.length),
  /** Reads the controller's own id and the byte before it. */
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
  /** Plays the animation of the lights, or stops it at a frame. */
  getSetLightStatusCommand: (playing: boolean, frameIndex = 0): Report =>
    report(13, playing ? 1 : 0, frameIndex),
  getSetMacroStatusCommand: (protocol: Protocol, keyName: string, state: number): Report =>
    report(22, protocol.macroKey(keyName), state),
  /** Makes the controller restart as a drive that takes firmware. */
  getQuickUpdateCommand: (): Report => report(23, 0x55, 0x88),
  /** Makes the controller vibrate. `left` and `right` are the strengths of the motors, from 0 (off) to 255. */
  getVibrationCommand: (left: number, right: number): Report => report(32, 0x66, 0x55, left, right),
  /**
   * Moves the centre of a stick. `side` is 0 for left and 1 for right. `direction` is 0 for left, 1 for right, 2 for up
   * and 3 for down.
   */
  getStickCenterCommand: (side: number, direction: number, amount = 16): Report =>
    padded(report(226, side, direction, ...highAndLow(amount))),
  /** Tells the controller that the program is running. `mode` is 1 in test mode, else 0. */
  getHeartBeatCommand: (mode = 0): Report => report(242, mode),
  /** Makes the controller ready for firmware without restarting it as a drive. */
  getEnterUpgradeModeCommand: (): Report => report(252),
  getSetCalibrationStateCommand: (state: number): Report => report(253, state),
  getCalibrateCommand: (calType: number, calPart?: string): Report =>
    report(254, calType, calibrationParts[calPart as keyof typeof calibrationParts] ?? 0),
};
