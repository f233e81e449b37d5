import { expect, it } from 'vitest';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
import { keyShapes, shapeOf } from '../../ui/widgets/pictures/key-shapes.ts';
import { pictures } from './pictures.ts';

it('has a picture of every controller that a player can have, in each edition', () => {
  const folders = [
    ...modelTable.flatMap(({ Modes = [] }) => Modes.map(({ AssetsFolder }) => AssetsFolder)),
    ...supportedDevices.map(({ AssetsFolder }) => AssetsFolder),
  ];
  const expectedNames = [
    ...folders.flatMap((folder) => [`devices/${folder}/Cover`, `devices/${folder}/FullCover`]),
    ...modelTable.map(({ Cover }) => `common/controller-cover/${Cover.replace('.png', '')}`),
  ];
  expect(expectedNames.filter((name) => !(name in pictures))).toEqual([]);
});

it('draws pictures without errors, and small enough to show many of them at once', () => {
  const faulty = Object.entries(pictures).filter(([, draw]) => {
    const picture = draw().toString('latin1');
    return picture.length > 60_000 || /NaN|undefined|Infinity/.test(picture.replace(/base64,[^"]+/g, ''));
  });
  expect(faulty.map(([name]) => name)).toEqual([]);
});

it('lets the mapping page draw a separate line to each key of a controller, whichever name it uses for the key', () => {
  const editions = modelTable.flatMap(({ Modes = [], CanMappingKeys = [], Mapping = {} }) =>
    Modes.map(({ AssetsFolder }) => [AssetsFolder, CanMappingKeys, Mapping] as const),
  );
  for (const [folder, mappableKeys, names] of editions) {
    // Some models list keys that they don't have. These have no name.
    const keys = mappableKeys.filter((key) => names[key]);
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
