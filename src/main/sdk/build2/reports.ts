import type { AnyGamepadState } from '#common/records/gamepad.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser, type InputParser } from '../../drivers/input/input-report.ts';
import { startsWithBytes, type VendorReports } from '../native-model.ts';

const LENGTH_AT = 2;
/** Newer firmware sends longer reports. From these lengths on, a report also contains: */
const lengthWith = {
  firmwareVersion: 23,
  /** The position of the sticks, besides what they are mapped to. */
  unmappedAxes: 32,
  /** The same for triggers and buttons. */
  unmappedKeys: 38,
};

/** Takes the index of the first byte of the axes, the triggers and the buttons. */
const parserAt = (axes: number, trigger: number, keys: number) =>
  inputParser({
    length: 20,
    axes: [
      [axes + 1, axes],
      [axes + 3, axes + 2],
      [axes + 5, axes + 4],
      [axes + 7, axes + 6],
    ],
    signedAxes: true,
    hat: { at: keys + 2, clockwise: '198a2645' },
    triggers: [trigger, trigger + 1],
    buttons: {
      CRO: [keys, 1],
      CIR: [keys, 2],
      SQU: [keys, 8],
      TRI: [keys, 16],
      L1: [keys, 64],
      R1: [keys, 128],
      L2: [trigger, 255, 1],
      R2: [trigger + 1, 255, 1],
      Share: [keys + 1, 4],
      Options: [keys + 1, 8],
      Home: [keys + 1, 16],
      L3: [keys + 1, 32],
      R3: [keys + 1, 64],
      Camera: [keys + 1, 128],
      FL1: [keys + 2, 128],
      FR1: [keys + 3, 1],
      M: [keys + 3, 64],
    },
  });

const mappedParser = parserAt(8, 16, 4);
/** Parsers for the controls as they are pressed. What a report has only mapped is read from there. */
const unmappedParsers = [
  { length: lengthWith.unmappedKeys, parser: parserAt(22, 30, 32) },
  { length: lengthWith.unmappedAxes, parser: parserAt(22, 16, 4) },
];
const unmappedParserFor = (report: Uint8Array): typeof mappedParser | undefined =>
  unmappedParsers.find(({ length }) => report[LENGTH_AT]! >= length)?.parser;

const allParsers = [mappedParser, ...unmappedParsers.map(({ parser }) => parser)];
const controls: InputParser<AnyGamepadState> = {
  length: mappedParser.length,
  offsets: [...new Set(allParsers.flatMap(({ offsets }) => offsets))],
  isKeyChanged: (before, report) =>
    mappedParser.isKeyChanged(before, report) ||
    (unmappedParserFor(report)?.isKeyChanged(before, report) ?? false),
  parse(report) {
    const Mapped = mappedParser.parse(report);
    const unmappedParser = unmappedParserFor(report);
    return unmappedParser ? { Mapped, Original: unmappedParser.parse(report) } : Mapped;
  },
};

/** The byte with the key whose macro is being recorded. */
const RECORDED_KEY_AT = 19;
const recordedKeys: Readonly<Record<number, string>> = { 23: 'FL1', 24: 'FR1' };

export const inputBuild2: InputModel = {
  controls,
  status: {
    watchedBits: [[RECORDED_KEY_AT, 255]],
    liveState(report) {
      const recordKey = recordedKeys[report[RECORDED_KEY_AT]!] ?? '';
      return { macroRecordState: recordKey !== '', recordKey };
    },
  },
};

const FIRMWARE_AT = 20;

/** Undefined if there is no report yet, or if the firmware is too old to report its version. */
export const firmwareIn = (report: Uint8Array | undefined): Uint8Array | undefined =>
  report && !isFromOldFirmware(report) ? report.subarray(FIRMWARE_AT, FIRMWARE_AT + 2) : undefined;
/** Old firmware sends reports without its version. */
export const isFromOldFirmware = (report: Uint8Array): boolean =>
  report[LENGTH_AT]! < lengthWith.firmwareVersion;

/** Whether a report has all that the newest firmware sends. */
export const isComplete = (report: Uint8Array): boolean => report[LENGTH_AT]! >= lengthWith.unmappedKeys;

const isInput = startsWithBytes([244, 0]);

/** What the reports of all models of this build have in common. */
export const commonReports = {
  usagePage: 0xff7a,
  interface: 2,
  isInput,
  vibrate: (left: number, right: number) => [0, 4, left, 8, right, 8, 0, 8, 0, 8],
};

/** This byte changes whenever the profile changes. */
const PROFILE_VERSION_AT = 18;

/** The reports don't tell which sections have changed, so each change counts for all of them. */
export const reportsBuild2 = (sections: readonly string[]): VendorReports => ({
  ...commonReports,
  createChangeDetector() {
    let lastVersion: number | undefined;
    return (report) => {
      if (!isInput(report) || report[PROFILE_VERSION_AT] === lastVersion) return undefined;
      const isFirst = lastVersion === undefined;
      lastVersion = report[PROFILE_VERSION_AT];
      return isFirst ? undefined : { sections: [[1, sections]] };
    };
  },
});
