import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { GamepadState } from '#common/records/gamepad.ts';
import { inputV6 } from '../../hid/families/v6.ts';
import { whenBitsChange, watchInput } from './input-watch.ts';

const NO_KEYS = 0x08;
const CRO = 0x28;
/** An input report with the left stick at this horizontal position, and perhaps with a key down. */
const report = (x: number, keys = NO_KEYS): Uint8Array => {
  const bytes = new Uint8Array(64).fill(128, 1, 5);
  bytes[1] = x;
  bytes[5] = keys;
  return bytes;
};

const changes: [from: string, to: string][] = [];
const describeState = ({ ls, CRO }: GamepadState): string => `${Math.round(ls.x * 128)}${CRO ? ' CRO' : ''}`;
const watchController = () =>
  watchInput(inputV6.controls, (oldState, newState) =>
    changes.push([describeState(oldState as GamepadState), describeState(newState as GamepadState)]),
  );

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void changes.splice(0));

it('emits key changes at once and stick movements at intervals, each from the last emitted state', () => {
  const { receive, end } = watchController();
  for (const x of [128, 128, 96, 64]) receive(report(x));
  expect(changes.splice(0, 1)).toEqual([['0', '0']]);
  expect(changes).toEqual([['0', '-32']]);
  receive(report(32, CRO));
  receive(report(32));
  receive(report(0));
  expect(changes.slice(1)).toEqual([
    ['-32', '-96 CRO'],
    ['-96 CRO', '-96'],
  ]);
  vi.advanceTimersByTime(8);
  expect(changes.slice(3)).toEqual([['-96', '-128']]);

  receive(report(128));
  end();
  vi.advanceTimersByTime(10);
  expect(changes).toHaveLength(4);
});

it('keeps controllers apart, and ignores bytes that hold no controls', () => {
  const [first, second] = [watchController(), watchController()];
  first.receive(report(128));
  second.receive(report(0, CRO));
  first.receive(report(128).fill(9, 10, 60));
  expect(changes).toEqual([
    ['0', '0'],
    ['-128 CRO', '-128 CRO'],
  ]);
  expect(() => first.receive(report(128).subarray(0, 62))).toThrow(RangeError);
});

it('passes on the first report, and those in which the watched bits have changed', () => {
  const onChange = vi.fn();
  const receive = whenBitsChange([[5, 0x0f]], onChange);
  const reports = [report(0), report(0, 0x18), report(0, 3)];
  reports.forEach(receive);
  expect(onChange.mock.calls).toEqual([[reports[0]], [reports[2]]]);
});
