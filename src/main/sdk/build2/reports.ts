import type { AnyGamepadState } from '#common/records/gamepad.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser, type InputParser } from '../../drivers/input/input-report.ts';
import { beginsWith, type VendorReports } from '../native-model.ts';

const LENGTH_AT = 2;
/** From these lengths on, the report also tells the firmware and, in two forms, what is really pressed. */
const withFirmware = 23;
const withAxes = 32;
const withAll = 38;

/** Where the axes, the triggers and the buttons begin. */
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

const mapped = parserAt(8, 16, 4);
const originals = [
  { from: withAll, parser: parserAt(22, 30, 32) },
  { from: withAxes, parser: parserAt(22, 16, 4) },
];
const originalIn = (report: Uint8Array): typeof mapped | undefined =>
  originals.find(({ from }) => report[LENGTH_AT]! >= from)?.parser;

const controls: InputParser<AnyGamepadState> = {
  length: mapped.length,
  places: [...new Set([mapped, ...originals.map(({ parser }) => parser)].flatMap(({ places }) => places))],
  isKeyChanged: (before, report) =>
    mapped.isKeyChanged(before, report) || (originalIn(report)?.isKeyChanged(before, report) ?? false),
  parse(report) {
    const Mapped = mapped.parse(report);
    const original = originalIn(report);
    return original ? { Mapped, Original: original.parse(report) } : Mapped;
  },
};

const RECORDING_AT = 19;
const recordKeys: Readonly<Record<number, string>> = { 23: 'FL1', 24: 'FR1' };

export const inputV2: InputModel = {
  controls,
  status: {
    places: [[RECORDING_AT, 255]],
    liveState(report) {
      const recordKey = recordKeys[report[RECORDING_AT]!] ?? '';
      return { macroRecordState: recordKey !== '', recordKey };
    },
  },
};

const FIRMWARE_AT = 20;

/** Undefined while no report has told it. */
export const firmwareIn = (report: Uint8Array | undefined): Uint8Array | undefined =>
  report && !isOld(report) ? report.subarray(FIRMWARE_AT, FIRMWARE_AT + 2) : undefined;
export const isOld = (report: Uint8Array): boolean => report[LENGTH_AT]! < withFirmware;

/** Old firmware sends less. */
export const isWhole = (report: Uint8Array): boolean => report[LENGTH_AT]! >= withAll;

const isInput = beginsWith([244, 0]);

export const usualReports = {
  usagePage: 0xff7a,
  interface: 2,
  isInput,
  vibrate: (left: number, right: number) => [0, 4, left, 8, right, 8, 0, 8, 0, 8],
};

const NUMBER_AT = 18;

/** A number that changes with the profile is all that tells of a change. */
export const reportsV2 = (sections: readonly string[]): VendorReports => ({
  ...usualReports,
  watch() {
    let known: number | undefined;
    return (report) => {
      if (!isInput(report) || report[NUMBER_AT] === known) return undefined;
      const isFirst = known === undefined;
      known = report[NUMBER_AT];
      return isFirst ? undefined : { changed: [[1, sections]] };
    };
  },
});
