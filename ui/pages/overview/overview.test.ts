import { expect, it } from 'vitest';
import { boards, tilesOf } from './boards.ts';
import { rateOrDefault, reportRates, rateSwitchOf } from './report-rates.ts';

it('fills the place of a hidden motion section, or leaves it out', () => {
  const lowerRow = ['triggers', 'sticks', 'mapping'];
  const cases: [keyof typeof boards, unknown, ...string[]][] = [
    ['W4_8K', undefined, 'rgb', 'motion'],
    ['W4_8K', ['/motion'], 'rgb', 'motors'],
    ['Z9CE', ['/rgb'], 'rgb', 'motion'],
    ['Z9CE', ['/motion'], 'rgb'],
    ['P6S', ['/motion'], 'screen', 'motion'],
  ];
  for (const [model, hidden, ...upperRow] of cases)
    expect(tilesOf(boards[model], hidden)).toEqual([...upperRow, ...lowerRow]);
});

it('asks for a confirmation only before a restart for a higher report rate', () => {
  const [fast, older, inHertz] = [reportRates.W4_8K!, reportRates.V6!, reportRates.Z9XS!];
  const cases = [
    [fast, 2, 4, 'confirmed'],
    [fast, 5, 0, 'restart'],
    [fast, 4, 5, 'direct'],
    [fast, 0, 2, 'direct'],
    // Set by another program: this rate isn't offered.
    [fast, 1, 5, 'direct'],
    [older, 0, 2, 'direct'],
    [inHertz, 250, 2000, 'direct'],
  ] as const;
  for (const [row, from, to, expected] of cases) expect(rateSwitchOf(row, from, to)).toBe(expected);
  expect([rateOrDefault(fast, 0), rateOrDefault(inHertz, 0)]).toEqual([0, 1000]);
});
