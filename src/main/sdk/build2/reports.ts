import type { GamepadState } from '#common/records/gamepad.ts';
import { dualParser } from '../../drivers/input/dual-input.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser, type InputParser } from '../../drivers/input/input-report.ts';
import { wholeByte } from '../../drivers/input/input-watch.ts';
import { startsWithBytes, type VendorReports } from '../native-model.ts';

/** The offset of the byte that tells the length of an input report. */
const LENGTH_AT = 2;
/** The length from which on an input report contains each of these values. Newer firmware sends longer reports. */
const lengthWith = {
  firmwareVersion: 23,
  /** How the player really moves the sticks. Shorter reports only tell what the sticks do after the mapping. */
  unmappedAxes: 32,
  /** How the player really presses triggers and buttons. */
  unmappedKeys: 38,
};

interface ControlOffsets {
  axesAt: number;
  triggersAt: number;
  keysAt: number;
}

/** `originalKeysAt` is the offset of the keys before the player's key mappings, or of the mapped ones in short reports. */
const parserFor = (
  { axesAt, triggersAt, keysAt }: ControlOffsets,
  originalKeysAt: number,
): InputParser<GamepadState> =>
  inputParser({
    length: 20,
    axes: [
      [axesAt + 1, axesAt],
      [axesAt + 3, axesAt + 2],
      [axesAt + 5, axesAt + 4],
      [axesAt + 7, axesAt + 6],
    ],
    signedAxes: true,
    hat: { at: keysAt + 2, clockwise: '198a2645' },
    triggers: [triggersAt, triggersAt + 1],
    // The offset of each button's byte, and its bit in that byte. L2 and R2 are pressed as soon as they are moved.
    buttons: {
      CRO: [keysAt, 1],
      CIR: [keysAt, 2],
      SQU: [keysAt, 8],
      TRI: [keysAt, 16],
      L1: [keysAt, 64],
      R1: [keysAt, 128],
      L2: [triggersAt, 255, 1],
      R2: [triggersAt + 1, 255, 1],
      Share: [keysAt + 1, 4],
      Options: [keysAt + 1, 8],
      Home: [keysAt + 1, 16],
      L3: [keysAt + 1, 32],
      R3: [keysAt + 1, 64],
      Camera: [keysAt + 1, 128],
      FL1: [keysAt + 2, 128],
      FR1: [keysAt + 3, 1],
      M: [keysAt + 3, 64],
      // The player operates the button test with Options and B, whatever these keys are mapped to.
      RealOptions: [originalKeysAt + 1, 8],
      RealB: [originalKeysAt, 2],
    },
  });

const mappedControls: ControlOffsets = { axesAt: 8, triggersAt: 16, keysAt: 4 };
const originalControls: ControlOffsets = { axesAt: 22, triggersAt: 30, keysAt: 32 };

/** For reports that only have the mapped controls. */
const singleParser = parserFor(mappedControls, mappedControls.keysAt);
/** For reports that tell how the sticks are really moved, but only have the mapped triggers and buttons. */
const dualAxesParser = dualParser(
  singleParser,
  parserFor({ ...mappedControls, axesAt: originalControls.axesAt }, mappedControls.keysAt),
);
const completeParser = dualParser(
  parserFor(mappedControls, originalControls.keysAt),
  parserFor(originalControls, originalControls.keysAt),
);

function parserOf(report: Uint8Array): InputParser {
  const length = report[LENGTH_AT]!;
  if (length >= lengthWith.unmappedKeys) return completeParser;
  return length >= lengthWith.unmappedAxes ? dualAxesParser : singleParser;
}

const controls: InputParser = {
  length: singleParser.length,
  offsets: completeParser.offsets,
  isKeyChanged: (reportBefore, report) => parserOf(report).isKeyChanged(reportBefore, report),
  parse: (report) => parserOf(report).parse(report),
};

const RECORDED_KEY_AT = 19;
/** The keys whose macros can be recorded, by their codes in the input reports. */
const recordedKeys: Readonly<Record<number, string>> = { 23: 'FL1', 24: 'FR1' };

export const inputBuild2: InputModel = {
  controls,
  status: {
    watchedBits: [wholeByte(RECORDED_KEY_AT)],
    liveState(report) {
      const recordKey = recordedKeys[report[RECORDED_KEY_AT]!] ?? '';
      return { macroRecordState: recordKey !== '', recordKey };
    },
  },
};

export function isFromOldFirmware(report: Uint8Array): boolean {
  return report[LENGTH_AT]! < lengthWith.firmwareVersion;
}

/** The first of two bytes with the firmware's version. */
const FIRMWARE_AT = 20;

/**
 * Returns the firmware's version from an input report. Undefined if there is no report, or if the firmware is too old
 * to report its version.
 */
export function firmwareIn(report: Uint8Array | undefined): Uint8Array | undefined {
  if (!report || isFromOldFirmware(report)) return undefined;
  return report.subarray(FIRMWARE_AT, FIRMWARE_AT + 2);
}

/** Whether a report has everything that the newest firmware sends. */
export function isComplete(report: Uint8Array): boolean {
  return report[LENGTH_AT]! >= lengthWith.unmappedKeys;
}

const isInput = startsWithBytes([244, 0]);

export const commonReports = {
  usagePage: 0xff7a,
  interface: 2,
  isInput,
  vibrate: (left: number, right: number) => [0, 4, left, 8, right, 8, 0, 8, 0, 8],
};

const PROFILE_CHECKSUM_AT = 18;
const ONLY_SLOT = 1;

/**
 * The reports of models with a single slot. Input reports have a checksum of the profile. A new checksum doesn't tell
 * which sections have changed, so all of them count as changed.
 */
export const reportsBuild2 = (sectionNames: readonly string[]): VendorReports => ({
  ...commonReports,
  createChangeDetector() {
    let lastChecksum: number | undefined;
    return (report) => {
      if (!isInput(report)) return undefined;
      const profileChecksum = report[PROFILE_CHECKSUM_AT];
      const isFirstReport = lastChecksum === undefined;
      const hasChanged = !isFirstReport && profileChecksum !== lastChecksum;
      lastChecksum = profileChecksum;
      return hasChanged ? { sections: [[ONLY_SLOT, sectionNames]] } : undefined;
    };
  },
});
