import type { AnyGamepadState } from '#common/records/gamepad.ts';
import { Throttle } from '../throttle.ts';
import type { InputParser } from './input-report.ts';

/** Some bits of a report, in the byte at offset `at`. */
export type WatchedBits = readonly [at: number, mask: number];

export const wholeByte = (at: number): WatchedBits => [at, 0xff];

/** How often the page gets new positions of sticks and triggers, in milliseconds: twice in each of its frames. */
const INPUT_INTERVAL = 8;

/** Call the returned function with each report. `onChange` gets the first one, and those that change a watched bit. */
export function whenBitsChange(
  watchedBits: readonly WatchedBits[],
  onChange: (report: Uint8Array) => void,
): (report: Uint8Array) => void {
  // No byte is -1, so the first report counts as a change.
  const lastValues = new Int16Array(watchedBits.length).fill(-1);
  return (report) => {
    let isChanged = false;
    for (let index = 0; index < lastValues.length; index++) {
      const [at, mask] = watchedBits[index]!;
      const value = report[at]! & mask;
      if (value === lastValues[index]) continue;
      lastValues[index] = value;
      isChanged = true;
    }
    if (isChanged) onChange(report);
  };
}

function differsAt(offsets: readonly number[], reportBefore: Uint8Array, report: Uint8Array): boolean {
  for (const at of offsets) if (reportBefore[at] !== report[at]) return true;
  return false;
}

/**
 * Calls `onChange` at once when a key changes. Movements of sticks and triggers are only passed on as often as the page
 * can show them. The reports in between aren't parsed, as there can be 8000 a second.
 *
 * The `oldState` of a change is the `newState` of the previous change. For the first report, both are the same.
 */
export function watchInput(
  { length, offsets, isKeyChanged, parse }: InputParser,
  onChange: (oldState: AnyGamepadState, newState: AnyGamepadState) => void,
): { receive(report: Uint8Array): void; end(): void } {
  let lastReport: Uint8Array | undefined;
  /** The `newState` of the last change. It can be older than `lastReport`. */
  let knownState: AnyGamepadState;
  const throttle = new Throttle<Uint8Array>(INPUT_INTERVAL, (report) => {
    const oldState = knownState;
    knownState = parse(report);
    onChange(oldState, knownState);
  });
  return {
    receive(report) {
      if (report.length < length) throw new RangeError(`Input report too short: ${report.length} bytes`);
      const reportBefore = lastReport;
      lastReport = report;
      if (!reportBefore) {
        knownState = parse(report);
        onChange(knownState, knownState);
        return;
      }
      if (!differsAt(offsets, reportBefore, report)) return;
      // Keys don't wait for the end of the interval, or a short press could be missed.
      const isUrgent = isKeyChanged(reportBefore, report);
      throttle.push(report, isUrgent);
    },
    end: () => throttle.end(),
  };
}
