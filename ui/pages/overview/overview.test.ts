import { expect, it } from 'vitest';
import { boards, pagesWithTile } from './boards.ts';
import { rateOrDefault, rateSettings, rateSwitchOf } from './report-rates.ts';

it('replaces or leaves out the tile of a hidden motion page', () => {
  const lowerRow = ['triggers', 'sticks', 'mapping'];
  const cases: [keyof typeof boards, string[] | undefined, ...string[]][] = [
    ['W4_8K', undefined, 'rgb', 'motion'],
    ['W4_8K', ['/motion'], 'rgb', 'motors'],
    ['Z9CE', ['/rgb'], 'rgb', 'motion'],
    ['Z9CE', ['/motion'], 'rgb'],
    ['P6S', ['/motion'], 'screen', 'motion'],
  ];
  for (const [model, hidden, ...upperRow] of cases)
    expect(pagesWithTile(boards[model], hidden)).toEqual([...upperRow, ...lowerRow]);
});

it('asks for a confirmation only before a restart for a higher report rate', () => {
  const [fast, older, inHertz] = [rateSettings.W4_8K!, rateSettings.V6!, rateSettings.Z9XS!];
  const cases = [
    [fast, 2, 4, 'restart if confirmed'],
    [fast, 5, 0, 'restart'],
    [fast, 4, 5, 'direct'],
    [fast, 0, 2, 'direct'],
    // Another program has set a rate that the model doesn't offer.
    [fast, 1, 5, 'direct'],
    [older, 0, 2, 'direct'],
    [inHertz, 250, 2000, 'direct'],
  ] as const;
  for (const [setting, from, to, expected] of cases) expect(rateSwitchOf(setting, from, to)).toBe(expected);
  expect([rateOrDefault(fast, 0), rateOrDefault(inHertz, 0)]).toEqual([0, 1000]);
});
