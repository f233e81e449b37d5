import { expect, it } from 'vitest';
import { curveBetween, midPointsOf } from './curve-points.ts';

const fullRange = [0, 0, 100, 100];

it.each([
  ['straight', 0, 100, fullRange, 3, '16,16 50,50 84,84'],
  ['straight', 0, 100, fullRange, 5, '7,7 26,26 50,50 74,74 93,93'],
  ['straight', 0, 100, [10, 10, 90, 100], 3, '23,24 50,55 78,86'],
  ['early rising', 1, 0, fullRange, 3, '9,37 31,69 63,91'],
  ['even', 1, 50, fullRange, 3, '23,23 50,50 77,77'],
  ['late rising', 1, 100, fullRange, 3, '37,9 69,31 91,63'],
  ['S-shaped', 2, 0, fullRange, 3, '30,16 50,50 70,84'],
  ['mirrored S-shaped', 2, 100, fullRange, 3, '16,30 50,50 84,70'],
] as const)('stores a %s curve (%i, %i) from %j as %i points', (_, type, curvature, ends, count, points) => {
  const [beginX, beginY, endX, endY] = ends;
  const curve = curveBetween({ x: beginX, y: beginY }, { x: endX, y: endY }, type, curvature);
  expect(
    midPointsOf(curve, count)
      .map(({ x, y }) => `${x},${y}`)
      .join(' '),
  ).toBe(points);
});
