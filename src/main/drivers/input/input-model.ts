import type { CalibrationProgress } from '#common/messages.ts';
import type { DeviceLiveState } from '#common/records/device.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { InputParser } from './input-report.ts';
import type { WatchedBits } from './input-watch.ts';

/** Converts the key codes of a controller's protocol to names. */
interface KeyNames {
  getButtonKey(code: number): string;
}

/** What the input reports of a model hold, and where. */
export interface InputModel {
  readonly controls: InputParser;
  readonly status?: StatusLayout;
  readonly colours?: ColourLayout;
  /** The colours and the recording of macros come in separate replies, not in the input reports. */
  readonly usesReplies?: true;
  /** The offset of the two bytes that show the progress of a calibration. */
  readonly calibrationAt?: number;
}

/** Reads the part of the device's record that changes by itself, such as the battery level. */
interface StatusLayout {
  /** All bits of the report that `liveState` depends on. */
  readonly watchedBits: readonly WatchedBits[];
  liveState(report: Uint8Array): Partial<DeviceLiveState>;
}

export const batteryStatus = (chargeAt: number, batteryAt: number): StatusLayout => ({
  watchedBits: [
    [chargeAt, 255],
    [batteryAt, 255],
  ],
  liveState: (report) => ({ chargeState: report[chargeAt]!, batteryLevel: report[batteryAt]! }),
});

/** Adds the key for which a macro is being recorded to the battery status. */
export function recordingStatus(
  battery: StatusLayout,
  keyAt: number,
  { getButtonKey }: KeyNames,
): StatusLayout {
  return {
    watchedBits: [...battery.watchedBits, [keyAt, 255]],
    liveState(report) {
      const key = report[keyAt]!;
      return {
        ...battery.liveState(report),
        macroRecordState: key !== 0,
        recordKey: key && getButtonKey(key),
      };
    },
  };
}

export type MacroState = Pick<DeviceLiveState, 'macroRecordState' | 'recordKey'>;

/** Reads a reply about the recording of a macro. `macroRecordState` is 1 while it runs, and 2 once it has ended. */
export function macroStateIn(reply: Uint8Array, { getButtonKey }: KeyNames): MacroState | undefined {
  const status = reply[4]!;
  const isRecording = status >= 1 && status <= 3;
  if (isRecording) return { macroRecordState: 1, recordKey: getButtonKey(reply[2]!) || 0 };
  const hasEnded = status === 4;
  return hasEnded ? { macroRecordState: 2, recordKey: 0 } : undefined;
}

/** Where a report holds the colours of the lights: three bytes per zone, one zone after the other. */
interface ColourLayout {
  readonly at: number;
  readonly zones: readonly string[];
  /** Second names of the zones, for models whose lights are also known by numbers. */
  readonly numbers?: readonly string[];
  readonly configIndexAt?: number;
}

/** The colours by the names of their zones. Undefined if the report is too short. */
export function coloursIn(
  report: Uint8Array,
  { at, zones, numbers, configIndexAt }: ColourLayout,
): Record<string, Rgb | number> | undefined {
  if (report.length < at + 3 * zones.length) return undefined;
  const colours: Record<string, Rgb | number> = configIndexAt ? { ConfigIndex: report[configIndexAt]! } : {};
  zones.forEach((zone, index) => {
    const red = at + 3 * index;
    colours[zone] = { R: report[red]!, G: report[red + 1]!, B: report[red + 2]! };
    if (numbers) colours[numbers[index]!] = colours[zone];
  });
  return colours;
}

/** The parts that can be calibrated together. Each part of the controller has one bit. */
export const calibrationParts = { sticks: 0b11, triggers: 0b1100, motion: 0b10000, triggers_sticks: 0b1111 };

/** `doneParts` has a bit for each part of the controller that is calibrated. */
export function calibrationProgress(isCalMode: boolean, doneParts: number): CalibrationProgress {
  const isDone = (bit: number): boolean => ((doneParts >> bit) & 1) === 1;
  return { isCalMode, LS: isDone(0), RS: isDone(1), LT: isDone(2), RT: isDone(3), Sensor: isDone(4) };
}

const NOT_CALIBRATING = 1;

/** Reads the progress from two bytes: the mode, then the parts that are done. */
export const calibrationIn = (report: Uint8Array, at: number): CalibrationProgress =>
  calibrationProgress(report[at] !== NOT_CALIBRATING, report[at + 1]!);
