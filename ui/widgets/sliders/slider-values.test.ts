import { expect, it } from 'vitest';
import {
  dragSpeed,
  formatValue,
  nearestHandle,
  moveHandle,
  type Handle,
  type Scale,
} from './slider-values.ts';

const scale = (max: number, step = 1): Scale => ({
  min: 0,
  max,
  step,
  lowestAllowed: 0,
  highestAllowed: max,
});

it.each<[string, Scale, number | undefined, number[], string[]]>([
  ['finer than it is stored', scale(1000), 100, [0, 523, 1000], ['0.0', '52.3', '100.0']],
  ['in whole numbers', scale(1000, 10), 100, [0, 523, 1000], ['0', '52', '100']],
  ['as levels', scale(100, 25), 4, [0, 25, 50, 75, 100], ['0', '1', '2', '3', '4']],
  ['rounded up from the half', scale(100, 25), 5, [0, 25, 50, 75, 100], ['0', '1', '3', '4', '5']],
  ['on a scale that no step fits', scale(100), 255, [10, 50, 90], ['26', '128', '230']],
  ['as they are', scale(100), undefined, [7], ['7']],
])('shows values %s', (_, values, shownMax, stored, shown) => {
  expect(stored.map((value) => formatValue(values, value, undefined, shownMax))).toEqual(shown);
});

it.each([
  [600, 20, 1],
  [600, 35, 0.55],
  [600, 50, 0.1],
  // With wide steps, the handle needn't be slower. With very fine steps, it still moves.
  [6000, 90, 1],
  [60, 90, 0.03],
])(
  'on a track of %i px, with the pointer %i px away, moves a handle by %f px for each px',
  (width, distance, speed) => {
    expect(dragSpeed(scale(1000), width, distance)).toBeCloseTo(speed);
  },
);

it('moves the handle that is nearer to a press, or the only one', () => {
  const at = (begin: number, share: number, preferred: Handle = 'begin') =>
    nearestHandle(scale(100), { begin, end: 80 }, share, preferred);
  expect([at(20, 0.1), at(20, 0.49), at(20, 0.51), at(20, 0.9)]).toEqual(['begin', 'begin', 'end', 'end']);
  expect([at(20, 0.5, 'begin'), at(20, 0.5, 'end')]).toEqual(['begin', 'end']);
  expect(at(-Infinity, 0)).toBe('end');
});

it('keeps the handles one step apart and within reach', () => {
  const values = { ...scale(1000, 10), lowestAllowed: 50 };
  const range = { begin: 200, end: 300 };
  const moved = (handle: Handle, value: number) => moveHandle(values, range, handle, value)[handle];
  expect([moved('begin', 500), moved('begin', -9), moved('end', 0), moved('end', 2000)]).toEqual([
    290, 50, 210, 1000,
  ]);
});
