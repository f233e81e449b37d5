import type { CalibrationProgress } from '#common/messages.ts';
import type { DeviceLiveState } from '#common/records/device.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { InputParser } from './input-report.ts';
import { wholeByte, type WatchedBits } from './input-watch.ts';

interface KeyNames {
  getButtonKey(code: number): string;
}

/** What the input reports of a model contain, and where. */
export interface InputModel {
  readonly controls: InputParser;
  readonly status?: StatusLayout;
  readonly colours?: ColourLayout;
  /** True if the colours of the lights come in replies, and not in the input reports. */
  readonly hasColoursInReplies?: true;
  /** True if only replies tell whether a macro is being recorded, and not the input reports. */
  readonly hasRecordingInReplies?: true;
  /** The offset of the two bytes with the progress of a calibration. */
  readonly calibrationAt?: number;
}

/** How to read the controller's status, such as its battery level, from the input reports. */
interface StatusLayout {
  /** All bits that the result of `liveState` depends on. */
  readonly watchedBits: readonly WatchedBits[];
  liveState(report: Uint8Array): Partial<DeviceLiveState>;
}

export const batteryStatus = (chargeAt: number, batteryAt: number): StatusLayout => ({
  watchedBits: [wholeByte(chargeAt), wholeByte(batteryAt)],
  liveState: (report) => ({ chargeState: report[chargeAt]!, batteryLevel: report[batteryAt]! }),
});

/** The value of `recordKey` if no macro is being recorded. */
const NO_KEY = 0;

/**
 * Adds to a layout whether a macro is being recorded. At offset `keyAt`, reports have the code of the key that gets the
 * macro, or 0 if none is being recorded.
 */
export function withRecording(
  batteryLayout: StatusLayout,
  keyAt: number,
  { getButtonKey }: KeyNames,
): StatusLayout {
  return {
    watchedBits: [...batteryLayout.watchedBits, wholeByte(keyAt)],
    liveState(report) {
      const keyCode = report[keyAt]!;
      const isRecording = keyCode !== 0;
      return {
        ...batteryLayout.liveState(report),
        macroRecordState: isRecording,
        recordKey: isRecording ? getButtonKey(keyCode) : NO_KEY,
      };
    },
  };
}

export type MacroState = Pick<DeviceLiveState, 'macroRecordState' | 'recordKey'>;

/** The codes for the stages of a recording, in the controller's replies. */
const [FIRST_RECORDING_STAGE, LAST_RECORDING_STAGE, RECORDING_ENDED] = [1, 3, 4];
/**
 * The values of `macroRecordState` for models that report recordings in replies. Those of other models are booleans.
 */
const [IS_RECORDING, HAS_RECORDED] = [1, 2];

/** Reads from a reply how far the recording of a macro is. Undefined if the stage of the recording is unknown. */
export function macroStateIn(reply: Uint8Array, { getButtonKey }: KeyNames): MacroState | undefined {
  const keyCode = reply[2]!;
  const stage = reply[4]!;
  if (stage === RECORDING_ENDED) return { macroRecordState: HAS_RECORDED, recordKey: NO_KEY };
  const isRecording = stage >= FIRST_RECORDING_STAGE && stage <= LAST_RECORDING_STAGE;
  if (!isRecording) return undefined;
  return { macroRecordState: IS_RECORDING, recordKey: getButtonKey(keyCode) || NO_KEY };
}

/** Where a report holds the colours of the lights: from offset `at` on, red, green and blue of each zone. */
interface ColourLayout {
  readonly at: number;
  readonly zones: readonly string[];
  /** Second names of the zones, such as `rgb5`, in the same order. Only some models have them. */
  readonly numberedNames?: readonly string[];
  /** The offset of `ConfigIndex`, the number of the selected animation. */
  readonly configIndexAt?: number;
}

/** A colour has a byte each for red, green and blue. */
const COLOUR_SIZE = 3;

/**
 * Returns the colours that the lights have now, by the names of their zones, and the `ConfigIndex` of the selected
 * animation if the report has it. Returns undefined if the report is too short.
 */
export function coloursIn(
  report: Uint8Array,
  { at, zones, numberedNames, configIndexAt }: ColourLayout,
): Record<string, Rgb | number> | undefined {
  const isTooShort = report.length < at + COLOUR_SIZE * zones.length;
  if (isTooShort) return undefined;
  const colours: Record<string, Rgb | number> = {};
  if (configIndexAt !== undefined) colours.ConfigIndex = report[configIndexAt]!;
  zones.forEach((zone, index) => {
    const redAt = at + COLOUR_SIZE * index;
    const colour = { R: report[redAt]!, G: report[redAt + 1]!, B: report[redAt + 2]! };
    colours[zone] = colour;
    // In some models, each zone has a second name.
    if (numberedNames) colours[numberedNames[index]!] = colour;
  });
  return colours;
}

/** The bits that stand for the parts of a controller in a calibration: sticks, triggers and gyro. */
const partBits = { LS: 1, RS: 2, LT: 4, RT: 8, Sensor: 16 };

/** The parts that can be calibrated together, as the sum of their bits. */
export const calibrationParts = {
  sticks: partBits.LS | partBits.RS,
  triggers: partBits.LT | partBits.RT,
  motion: partBits.Sensor,
  triggers_sticks: partBits.LS | partBits.RS | partBits.LT | partBits.RT,
};

/** `isCalMode` is true while the calibration runs. `doneParts` is the sum of the bits of all calibrated parts. */
export function calibrationProgress(isCalMode: boolean, doneParts: number): CalibrationProgress {
  const isDone = (bit: number): boolean => (doneParts & bit) !== 0;
  return {
    isCalMode,
    LS: isDone(partBits.LS),
    RS: isDone(partBits.RS),
    LT: isDone(partBits.LT),
    RT: isDone(partBits.RT),
    Sensor: isDone(partBits.Sensor),
  };
}

const NOT_CALIBRATING = 1;

/** Reads two bytes: the first one tells whether a calibration is running, and the second one which parts are done. */
export const calibrationIn = (report: Uint8Array, at: number): CalibrationProgress =>
  calibrationProgress(report[at] !== NOT_CALIBRATING, report[at + 1]!);
