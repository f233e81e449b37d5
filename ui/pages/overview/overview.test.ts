import { expect, it } from 'vitest';
import { boards, tilesOf } from './boards.ts';
import { rateOf, reportRates, wayBetween } from './report-rates.ts';

it('closes the gap that a hidden motion leaves', () => {
  const left = ['triggers', 'sticks', 'mapping'];
  const cases: [keyof typeof boards, unknown, ...string[]][] = [
    ['W4_8K', undefined, 'rgb', 'motion'],
    ['W4_8K', ['/motion'], 'rgb', 'motors'],
    ['Z9CE', ['/rgb'], 'rgb', 'motion'],
    ['Z9CE', ['/motion'], 'rgb'],
    ['P6S', ['/motion'], 'screen', 'motion'],
  ];
  for (const [model, hidden, ...first] of cases)
    expect(tilesOf(boards[model], hidden)).toEqual([...first, ...left]);
});

it('asks before a restart for a higher polling rate, and only then', () => {
  const [fast, older, inHertz] = [reportRates.W4_8K!, reportRates.V6!, reportRates.Z9XS!];
  const cases = [
    [fast, 2, 4, 'confirmed'],
    [fast, 5, 0, 'restart'],
    [fast, 4, 5, 'direct'],
    [fast, 0, 2, 'direct'],
    // Left by another program.
    [fast, 1, 5, 'direct'],
    [older, 0, 2, 'direct'],
    [inHertz, 250, 2000, 'direct'],
  ] as const;
  for (const [row, from, to, way] of cases) expect(wayBetween(row, from, to)).toBe(way);
  expect([rateOf(fast, 0), rateOf(inHertz, 0)]).toEqual([0, 1000]);
});
