import type { CalibrationProgress } from '#common/messages.ts';
import type { DeviceLiveState } from '#common/records/device.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { InputParser } from './input-report.ts';
import type { WatchedBits } from './input-watch.ts';

/** The names of a controller's key codes. */
interface KeyNames {
  getButtonKey(code: number): string;
}

/** What a controller tells by itself. */
export interface InputModel {
  readonly controls: InputParser;
  readonly status?: StatusLayout;
  readonly colours?: ColourLayout;
  /** Colours and the recording of macros come in replies of their own, not with the input. */
  readonly usesReplies?: true;
  /** Where the input tells how far a calibration is. */
  readonly calibrationAt?: number;
}

/** Where the input tells the state that is kept with the device. */
interface StatusLayout {
  /** The bits that the state is made from. */
  readonly places: readonly WatchedBits[];
  liveState(report: Uint8Array): Partial<DeviceLiveState>;
}

export const batteryStatus = (chargeAt: number, batteryAt: number): StatusLayout => ({
  places: [
    [chargeAt, 255],
    [batteryAt, 255],
  ],
  liveState: (report) => ({ chargeState: report[chargeAt]!, batteryLevel: report[batteryAt]! }),
});

/** Also tells the key that a macro is being recorded for. */
export function recordingStatus(
  battery: StatusLayout,
  keyAt: number,
  { getButtonKey }: KeyNames,
): StatusLayout {
  return {
    places: [...battery.places, [keyAt, 255]],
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

/** What a reply tells of a macro's recording: 1 while it runs, 2 at its end. */
export function macroStateIn(reply: Uint8Array, { getButtonKey }: KeyNames): MacroState | undefined {
  const status = reply[4]!;
  if (status === 4) return { macroRecordState: 2, recordKey: 0 };
  return status >= 1 && status <= 3
    ? { macroRecordState: 1, recordKey: getButtonKey(reply[2]!) || 0 }
    : undefined;
}

/** Three bytes a zone, one zone after the other. */
interface ColourLayout {
  readonly at: number;
  readonly zones: readonly string[];
  /** Further names, where the lights also go by their numbers. */
  readonly numbers?: readonly string[];
  readonly configIndexAt?: number;
}

/** Nothing when the report is too short. */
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

/** What can be calibrated at once; a bit for each part. */
export const calibrationParts = { sticks: 0b11, triggers: 0b1100, motion: 0b10000, triggers_sticks: 0b1111 };

/** With a bit for each part that is done. */
export function calibrationProgress(isCalMode: boolean, done: number): CalibrationProgress {
  const isSet = (bit: number): boolean => ((done >> bit) & 1) === 1;
  return { isCalMode, LS: isSet(0), RS: isSet(1), LT: isSet(2), RT: isSet(3), Sensor: isSet(4) };
}

const NOT_CALIBRATING = 1;

/** The mode comes first, then the parts. */
export const calibrationIn = (report: Uint8Array, at: number): CalibrationProgress =>
  calibrationProgress(report[at] !== NOT_CALIBRATING, report[at + 1]!);
