import type { AnyGamepadState } from '#common/records/gamepad.ts';
import { Throttle } from '../throttle.ts';
import type { InputParser } from './input-report.ts';

/** Some bits of a byte in a report. `at` is the byte's offset. */
export type WatchedBits = readonly [at: number, mask: number];

/**
 * How often changes of sticks and triggers are emitted, in milliseconds. The page gets two in each of its frames, so
 * that it follows the player's hand closely.
 */
const INPUT_INTERVAL = 8;

/**
 * Returns a function to call with each report. It calls `onChange` for the first report, and for each one in which the
 * watched bits differ from the report before.
 */
export function watchBits(
  watchedBits: readonly WatchedBits[],
  onChange: (report: Uint8Array) => void,
): (report: Uint8Array) => void {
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
 * Follows the controls of one controller. Key changes are emitted at once, those of sticks and triggers as often as the
 * page can show them. As there can be 8000 reports a second, only the emitted ones are parsed.
 *
 * The `oldState` of each change is the `newState` of the one before. The first report is emitted with two equal states,
 * to show how the controls are held at the start.
 */
export function watchInput(
  { length, offsets, isKeyChanged, parse }: InputParser,
  onChange: (oldState: AnyGamepadState, newState: AnyGamepadState) => void,
): { receive(report: Uint8Array): void; end(): void } {
  let lastReport: Uint8Array | undefined;
  let state: AnyGamepadState;
  const throttle = new Throttle<Uint8Array>(INPUT_INTERVAL, (report) => {
    const oldState = state;
    state = parse(report);
    onChange(oldState, state);
  });
  return {
    /** Throws if the report is too short. */
    receive(report) {
      if (report.length < length) throw new RangeError(`An input report of ${report.length} bytes`);
      const reportBefore = lastReport;
      lastReport = report;
      if (!reportBefore) {
        state = parse(report);
        onChange(state, state);
      } else if (differsAt(offsets, reportBefore, report))
        throttle.push(report, isKeyChanged(reportBefore, report));
    },
    end: () => throttle.end(),
  };
}
