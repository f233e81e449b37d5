import { expect, it } from 'vitest';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
import { keyShapes, shapeOf } from '../../ui/widgets/pictures/key-shapes.ts';
import { pictures } from './pictures.ts';

it('has the pictures of every model and edition that the program knows', () => {
  const folders = [
    ...modelTable.flatMap(({ Modes = [] }) => Modes.map(({ AssetsFolder }) => AssetsFolder)),
    ...supportedDevices.map(({ AssetsFolder }) => AssetsFolder),
  ];
  const named = [
    ...folders.flatMap((folder) => [`devices/${folder}/Cover`, `devices/${folder}/FullCover`]),
    ...modelTable.map(({ Cover }) => `common/controller-cover/${Cover.replace('.png', '')}`),
  ];
  expect(named.filter((name) => !(name in pictures))).toEqual([]);
});

it('draws pictures that are whole, and small enough for a list', () => {
  const faulty = Object.entries(pictures).filter(([, draw]) => {
    const picture = draw().toString('latin1');
    return picture.length > 60_000 || /NaN|undefined|Infinity/.test(picture.replace(/base64,[^"]+/g, ''));
  });
  expect(faulty.map(([name]) => name)).toEqual([]);
});

it('leads a line of its own to each key of a controller, by all its names', () => {
  const editions = modelTable.flatMap(({ Modes = [], CanMappingKeys = [], Mapping = {} }) =>
    Modes.map(({ AssetsFolder }) => [AssetsFolder, CanMappingKeys, Mapping] as const),
  );
  for (const [folder, all, names] of editions) {
    // Some models answer for keys that they do not have.
    const keys = all.filter((key) => names[key]);
    const anchorOf = (key: string): string => String(shapeOf(keyShapes(folder), key)?.anchor);
    const anchors = keys.map(anchorOf);
    expect(anchors, folder).not.toContain('undefined');
    expect(new Set(anchors).size, folder).toBe(keys.length);
    expect(
      keys.map((key) => anchorOf(names[key]!)),
      folder,
    ).toEqual(anchors);
  }
});
