import { expect, it } from 'vitest';
import { modelTable } from '../../src/main/devices/catalogue/model-table.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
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
  for (const [name, draw] of Object.entries(pictures)) {
    const picture = draw();
    expect(picture, name).not.toMatch(/NaN|undefined|Infinity/);
    expect(picture.length, name).toBeLessThan(60_000);
  }
});
