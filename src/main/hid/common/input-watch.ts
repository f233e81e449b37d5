import type { DeviceLiveState } from '#common/records/device.ts';
import type { AnyGamepadState } from '#common/records/gamepad.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { InputParser } from './input-report.ts';

type Place = readonly [at: number, mask: number];

/** Tells of each report whether it differs from the one before in these bits. */
function changesIn(places: readonly Place[]): (report: Uint8Array) => boolean {
  const last = new Int16Array(places.length).fill(-1);
  return (report) => {
    let changed = false;
    for (let index = 0; index < last.length; index++) {
      const [at, mask] = places[index]!;
      const value = report[at]! & mask;
      if (value === last[index]) continue;
      last[index] = value;
      changed = true;
    }
    return changed;
  };
}

/**
 * Takes one controller's input reports and tells what its controls did. The first report only gives the
 * state that the next change starts from. Throws when a report is too short.
 */
export function watchInput(
  { length, places, parse }: InputParser,
  onChange: (oldState: AnyGamepadState, newState: AnyGamepadState) => void,
): (report: Uint8Array) => void {
  const changed = changesIn(places.map((at) => [at, 255]));
  let state: AnyGamepadState | undefined;
  return (report) => {
    if (report.length < length) throw new RangeError(`An input report of ${report.length} bytes`);
    if (!changed(report)) return;
    const oldState = state;
    state = parse(report);
    if (oldState) onChange(oldState, state);
  };
}

export type LightColours = Record<string, Rgb | number>;

/** What an input report tells besides the controls. */
export interface StatusLayout {
  /** The bits that the live state is made from. */
  places: readonly Place[];
  liveState(report: Uint8Array): Partial<DeviceLiveState>;
  /** Three bytes a zone, one zone after the other. */
  colours: { at: number; zones: readonly string[]; configIndexAt?: number; everyReports: number };
}

function coloursIn(report: Uint8Array, { at, zones, configIndexAt }: StatusLayout['colours']): LightColours {
  const colours: LightColours = configIndexAt ? { ConfigIndex: report[configIndexAt]! } : {};
  zones.forEach((zone, index) => {
    const red = at + 3 * index;
    colours[zone] = { R: report[red]!, G: report[red + 1]!, B: report[red + 2]! };
  });
  return colours;
}

/** Takes one controller's input reports, tells its live state when that changes and its colours now and then. */
export function watchStatus(
  { places, liveState, colours }: StatusLayout,
  onLiveState: (state: Partial<DeviceLiveState>) => void,
  onColours: (colours: LightColours) => void,
): (report: Uint8Array) => void {
  const changed = changesIn(places);
  let reports = 0;
  return (report) => {
    if (changed(report)) onLiveState(liveState(report));
    if (++reports < colours.everyReports) return;
    reports = 0;
    onColours(coloursIn(report, colours));
  };
}
