import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { GamepadState } from '#common/records/gamepad.ts';
import { inputV6 } from '../../hid/families/v6.ts';
import { watchInput, watchPlaces } from './input-watch.ts';

const CRO = 0x28;
/** With the left stick at x, and perhaps a key down. */
const report = (x: number, keys = 8): Uint8Array => {
  const bytes = new Uint8Array(64).fill(128, 1, 5);
  bytes[1] = x;
  bytes[5] = keys;
  return bytes;
};

const changes: [from: string, to: string][] = [];
const nameOf = ({ ls, CRO }: GamepadState): string => `${Math.round(ls.x * 128)}${CRO ? ' CRO' : ''}`;
const watch = () =>
  watchInput(inputV6.controls, (from, to) =>
    changes.push([nameOf(from as GamepadState), nameOf(to as GamepadState)]),
  );

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void changes.splice(0));

it('tells keys at once and travel now and then, with no gap between the states', () => {
  const { take, end } = watch();
  for (const x of [128, 128, 96, 64]) take(report(x));
  expect(changes.splice(0, 1)).toEqual([['0', '0']]);
  expect(changes).toEqual([['0', '-32']]);
  take(report(32, CRO));
  take(report(32));
  take(report(0));
  expect(changes.slice(1)).toEqual([
    ['-32', '-96 CRO'],
    ['-96 CRO', '-96'],
  ]);
  vi.advanceTimersByTime(8);
  expect(changes.slice(3)).toEqual([['-96', '-128']]);

  take(report(128));
  end();
  vi.advanceTimersByTime(10);
  expect(changes).toHaveLength(4);
});

it('keeps controllers apart, and what is no control out', () => {
  const [one, other] = [watch(), watch()];
  one.take(report(128));
  other.take(report(0, CRO));
  one.take(report(128).fill(9, 10, 60));
  expect(changes).toEqual([
    ['0', '0'],
    ['-128 CRO', '-128 CRO'],
  ]);
  expect(() => one.take(report(128).subarray(0, 62))).toThrow(RangeError);
});

it('tells the first report and those that differ in the watched bits', () => {
  const onChange = vi.fn();
  const take = watchPlaces([[5, 0x0f]], onChange);
  const reports = [report(0), report(0, 0x18), report(0, 3)];
  reports.forEach(take);
  expect(onChange.mock.calls).toEqual([[reports[0]], [reports[2]]]);
});
