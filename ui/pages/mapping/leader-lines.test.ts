import { expect, it } from 'vitest';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
import { keyShapes, shapeOf } from '#ui/widgets/pictures/key-shapes.ts';
import { leaderLine, linesToKeys } from './leader-lines.ts';
import { mappingModels } from './mapping-models.ts';

it.each([
  ['turns towards the middle', [110, 90], [350, 220], 'M160 90 292 90Q300 90 302.9 97.5L350 220'],
  ['mirrors that on the right', [890, 90], [650, 220], 'M840 90 708 90Q700 90 697.1 97.5L650 220'],
  ['stays level', [110, 391], [407, 391], 'M160 391 407 391'],
  ['goes down from above', [435, 158], [435, 210], 'M435 188 435 210'],
  ['goes up from below', [448, 681], [440, 630], 'M448 651 440 630'],
  ['begins at the middle of its sign', [435, 158], [439, 210], 'M435 188 439 210'],
  ['leans where it must', [405, 138], [454, 260], 'M405 168 454 260'],
  [
    'has no corner where it ends at once',
    [110, 90],
    [300, 90.5],
    'M160 90 299.8 90Q300 90 300 90.3L300 90.5',
  ],
] as const)('%s', (_, [x, y], to, line) => {
  expect(leaderLine({ key: 'L2', x, y, side: 'left' }, to)).toBe(line);
});

const editions = supportedDevices.filter(({ productType }) => productType in mappingModels);

it.each(editions)('keeps the lines off the letters on $AssetsFolder', ({ productType, AssetsFolder }) => {
  const { cells, picture } = mappingModels[productType as keyof typeof mappingModels];
  const shapes = keyShapes(AssetsFolder, 'closer');
  const letters = ['TRI', 'CIR', 'CRO', 'SQU'];
  for (const { key, line } of linesToKeys(shapes, cells, picture).filter(({ key }) =>
    letters.includes(key),
  )) {
    const [turnX = 0, turnY = 0, toX = 0, toY = 0] = line
      .split(/[ MQL]/)
      .map(Number)
      .slice(-4);
    for (const name of letters) {
      const [x, y] = shapeOf(shapes, name)!.middle.map(
        (value, axis) => value * picture.scale + [picture.x, picture.y][axis]!,
      );
      const distances = Array.from({ length: 101 }, (_, step) =>
        Math.hypot(turnX + ((toX - turnX) * step) / 100 - x!, turnY + ((toY - turnY) * step) / 100 - y!),
      );
      // Letters reach 7 units from the middle of a key.
      expect(Math.min(...distances), `${key} past ${name}`).toBeGreaterThan(10);
    }
  }
});
