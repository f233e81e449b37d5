import { expect, test } from 'vitest';
import { modelFacts, type ModelName } from '#common/models.ts';
import { hasUpdate } from '#common/versions.ts';
import { modelTable } from './model-table.ts';

const modes = modelTable.flatMap(({ Modes = [] }) => Modes);

test('the table has no duplicates, and its paths and versions are valid', () => {
  const ids = modes.map(({ ConfigModePid, DeviceTypeId, DeviceTypeThemeId }) =>
    [ConfigModePid, DeviceTypeId, DeviceTypeThemeId].join(),
  );
  expect(ids).toEqual([...new Set(ids)]);

  for (const { Model, Modes = [], ...entry } of modelTable) {
    for (const { AssetsFolder } of Modes) expect(AssetsFolder).toMatch(RegExp(`^${Model}/\\w+$`));
    for (const keys of [entry.MappingList, entry.MacorMappingList, entry.CanMappingKeys])
      expect(keys ?? []).toEqual([...new Set(keys)]);
  }
  for (const { Version, Path, Identifier } of [...modelTable, ...modes].flatMap(
    ({ PackedFirmware = [] }) => PackedFirmware,
  )) {
    expect(hasUpdate('0', Version), Identifier).toBe(true);
    expect(Path).toMatch(/^packages\/[^/\\]+\.(ufw|bin|dat)$/);
  }
});

test('each model has the same features as the one that its driver was written for', () => {
  const factsOf = (model: string) => modelFacts[model as ModelName];
  for (const { ProductType, Proxy } of modelTable)
    if (Proxy) expect(factsOf(ProductType), ProductType).toEqual(factsOf(Proxy));
});
