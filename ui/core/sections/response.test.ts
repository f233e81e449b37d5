import { expect, it } from 'vitest';
import { rangeOf, withCurve, withRange, type InputResponse, type ResponseKind } from './response.ts';

type Range = [begin: number, end: number];

const inPercent: ResponseKind = {
  stepsPerPercent: 1,
  curvePointCount: 3,
  sliderSteps: { Deadzone: 1, AntiDeadzone: 1 },
};
const inPerMille: ResponseKind = { ...inPercent, stepsPerPercent: 10 };
const withoutCurve: ResponseKind = { ...inPercent, hasNoCurve: true };

function response([begin, end]: Range, type: number, xs: number[]): InputResponse {
  const zone = { beginDeadzone: begin, endDeadzone: end, beginAntiDeadzone: 0, endAntiDeadzone: end };
  return { deadzone: zone, curve: { type, curvature: 100, points: xs.map((x) => ({ x, y: x })) } };
}

const quarters = [25, 50, 75];

it.each<[string, ResponseKind, Range, type: number, points: number[], requested: Range, expected: Range]>([
  ['the points that the player has set', inPercent, [10, 100], 3, quarters, [30, 70], [24, 76]],
  ['the points that the player has set', inPerMille, [100, 1000], 3, quarters, [300, 700], [249, 751]],
  ['the points that the player has set', inPercent, [10, 90], 3, [0, 50, 100], [20, 80], [0, 100]],
  ['the smallest gap', inPercent, [10, 100], 0, quarters, [60, 100], [60, 100]],
  ['the smallest gap', inPercent, [10, 100], 2, quarters, [97, 100], [90, 100]],
  ['the smallest gap', inPerMille, [300, 800], 1, quarters, [300, 350], [300, 400]],
  ['the smallest gap', inPerMille, [300, 800], 1, quarters, [780, 800], [700, 800]],
  ['the smallest gap', inPerMille, [0, 1000], 0, quarters, [0, 40], [0, 100]],
  ['no gap', withoutCurve, [10, 50], 0, quarters, [10, 10], [10, 10]],
  ['no points of a curve that is not used', withoutCurve, [10, 90], 3, quarters, [40, 60], [40, 60]],
])('stops the ends of a dead zone at %s', (_, kind, current, type, points, requested, expected) => {
  const changed = withRange(response(current, type, points), kind, 'Deadzone', requested);
  expect(rangeOf(changed.deadzone, 'Deadzone')).toEqual(expected);
});

it('calculates the points of a curve after each change, and keeps them for a custom curve', () => {
  const pointsOf = ({ curve }: InputResponse): string =>
    curve.points.map(({ x, y }) => `${x},${y}`).join(' ');
  const afterReset = response([5, 100], 0, quarters);
  expect(pointsOf(withRange(afterReset, inPercent, 'Deadzone', [5, 95]))).toBe('19,16 50,50 81,84');
  expect(pointsOf(withCurve(afterReset, inPercent, { type: 1, curvature: 0 }))).toBe('13,37 35,69 65,91');
  const customCurve = withCurve(afterReset, inPercent, { type: 3 });
  expect(pointsOf(customCurve)).toBe('20,16 53,50 85,84');
  expect(pointsOf(withRange(customCurve, inPercent, 'Deadzone', [10, 100]))).toBe(pointsOf(customCurve));
});
