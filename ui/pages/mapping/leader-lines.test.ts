import { expect, it } from 'vitest';
import { leaderLine } from './leader-lines.ts';

it.each([
  ['turns towards the middle', [110, 90], [350, 220], 'M160 90 312 90Q320 90 321.8 97.8L350 220'],
  ['mirrors that on the right', [890, 90], [650, 220], 'M840 90 688 90Q680 90 678.2 97.8L650 220'],
  ['stays level', [110, 391], [407, 391], 'M160 391 407 391'],
  ['goes down from above', [435, 158], [435, 210], 'M435 188 435 210'],
  ['goes up from below', [448, 681], [448, 630], 'M448 651 448 630'],
  [
    'has no corner where it ends at once',
    [110, 90],
    [320, 90.5],
    'M160 90 319.8 90Q320 90 320 90.3L320 90.5',
  ],
] as const)('%s', (_, [x, y], to, line) => {
  expect(leaderLine({ key: 'L2', x, y, side: 'left' }, to)).toBe(line);
});
