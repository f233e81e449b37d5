import { expect, it } from 'vitest';
import { splitBezierToPoints } from './bezier.ts';
import { resolveDeadzoneRange } from './dead-zones.ts';
import { getAlignedValue } from './numbers.ts';
import { isSame } from './plain-objects.ts';
import { formatProfileNameToAllowLength } from './profile-name.ts';
import { formatStickResolutionBubble } from './stick-resolution.ts';

const curve = [10, 30, 50, 70, 90].map((x) => ({ x, y: x / 2 }));
const customCurve = { isCustomCurve: true, curvePoints: curve };

it.each<[[number, number], Parameters<typeof resolveDeadzoneRange>[1], [number, number]]>([
  [[300, 350], { currentBegin: 300 }, [300, 400]],
  [[300, 350], { currentBegin: 200 }, [250, 350]],
  [[950, 980], { currentBegin: 950 }, [900, 1000]],
  [[0, 50], undefined, [0, 100]],
  [[50, 80], customCurve, [50, 901]],
  [[200, 950], customCurve, [99, 950]],
  [[200, 400], { ...customCurve, field: 'AntiDeadzone' }, [49, 451]],
  [[0, 900], { ...customCurve, curvePoints: curve.map(({ y }, index) => ({ x: index * 25, y })) }, [0, 1000]],
])('corrects the dead zone %j with %j', (range, options, [min, max]) => {
  expect(resolveDeadzoneRange(range, options)).toEqual({ min, max });
});

it('divides a curve at equal steps of its parameter', () => {
  const point = (x: number, y: number) => ({ x, y });
  expect(splitBezierToPoints([point(0, 0), point(50, 0), point(50, 100), point(100, 100)], 4)).toEqual([
    point(0, 0),
    point(29.6875, 15.625),
    point(50, 50),
    point(70.3125, 84.375),
    point(100, 100),
  ]);
});

it.each([
  [13, 4, 100, 0, 12],
  [14, 4, 100, 0, 16],
  [1, 4, 100, 4, 4],
  [250, 4, 100, 0, 100],
])('aligns %i to steps of %i', (value, step, max, min, aligned) => {
  expect(getAlignedValue(value, step, max, min)).toBe(aligned);
});

it.each([
  ['a'.repeat(29), '🎮', ''],
  ['a'.repeat(28), '🎮', '🎮'],
  ['a'.repeat(26), '🇩🇪', ''],
  ['手柄'.repeat(5), '手', ''],
])('fits the name %s%s into 32 bytes without breaking a character', (start, last, kept) => {
  expect(formatProfileNameToAllowLength(start + last)).toBe(start + kept);
});

it('labels the first steps of the stick resolution, and numbers the others', () => {
  expect([4, 7].map((step) => formatStickResolutionBubble(step, 'Step '))).toEqual(['Step <16', 'Step 7']);
});

it.each([
  [{ a: [1, { b: 2 }] }, { a: [1, { b: 2 }] }, true],
  [{ a: [1, { b: 2 }] }, { a: [1, { b: 3 }] }, false],
  [{ a: undefined }, { b: undefined }, false],
  [[], {}, false],
])('compares %j and %j by their contents', (a, b, expected) => {
  expect(isSame(a, b)).toBe(expected);
});
