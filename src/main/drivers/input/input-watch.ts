import type { AnyGamepadState } from '#common/records/gamepad.ts';
import { Pacer } from '../pacer.ts';
import type { InputParser } from './input-report.ts';

export type WatchedBits = readonly [at: number, mask: number];

/** Sticks follow the hand, so the page hears of them twice in each of its frames. In milliseconds. */
const INPUT_PACE = 8;

/** Takes one controller's reports and tells of each that differs from the one before in these bits. */
export function watchPlaces(
  places: readonly WatchedBits[],
  onChange: (report: Uint8Array) => void,
): (report: Uint8Array) => void {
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
    if (changed) onChange(report);
  };
}

function differsAt(places: readonly number[], before: Uint8Array, report: Uint8Array): boolean {
  for (const at of places) if (before[at] !== report[at]) return true;
  return false;
}

/**
 * Tells what one controller's controls do: keys at once, sticks and triggers as often as the page can show them.
 * Only these reports are read, as there may be 8000 a second. Each change goes on from the state that the last
 * one ended with; the first one is none, and tells how the controls are held from the start.
 */
export function watchInput(
  { length, places, isKeyChanged, parse }: InputParser,
  onChange: (oldState: AnyGamepadState, newState: AnyGamepadState) => void,
): { take(report: Uint8Array): void; end(): void } {
  let last: Uint8Array | undefined;
  let state: AnyGamepadState;
  const pacer = new Pacer<Uint8Array>(INPUT_PACE, (report) => {
    const oldState = state;
    state = parse(report);
    onChange(oldState, state);
  });
  return {
    /** Throws when the report is too short. */
    take(report) {
      if (report.length < length) throw new RangeError(`An input report of ${report.length} bytes`);
      const before = last;
      last = report;
      if (!before) onChange((state = parse(report)), state);
      else if (differsAt(places, before, report)) pacer.put(report, isKeyChanged(before, report));
    },
    end: () => pacer.end(),
  };
}
