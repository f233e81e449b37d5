import { expect, it } from 'vitest';
import { deviceModels } from '#main/devices/catalogue/device-models.ts';
import { driveKindOf } from '#main/devices/catalogue/drive-packages.ts';
import { modelTable } from '#main/devices/catalogue/model-table.ts';
import { deviceVariants, modelsOnlyKnownAsDrives, VENDOR_ID } from './devices.ts';

/** Each different row once, as text. Several packages of a controller can have the same versions. */
const lines = (rows: readonly (readonly unknown[])[]): string[] =>
  [...new Set(rows.map((row) => row.join(' ')))].toSorted();

it('describes the same controllers as the program’s catalogue', () => {
  const catalogueRows = modelTable.flatMap(({ Model, PackedFirmware, Modes = [] }) =>
    Modes.flatMap((mode) => {
      const { ConfigModeVid: vendorId, ConfigModePid: productId, AssetsFolder } = mode;
      const { DeviceTypeId: deviceTypeId, DeviceTypeThemeId: deviceTypeThemeId } = mode;
      const drive = driveKindOf({ vendorId, productId, deviceTypeId, deviceTypeThemeId });
      const own = [Model, mode.Mode, AssetsFolder, vendorId, productId, deviceTypeId, deviceTypeThemeId];
      const versions = [mode.PackedFirmware ?? PackedFirmware].flat();
      return versions.map(({ Version, MinimumVersion }) =>
        own.concat(Version, MinimumVersion, drive.productName, drive.versionId),
      );
    }),
  );
  const benchRows = deviceVariants.map(({ model, mode, assetsFolder, productId, type, theme, ...own }) => {
    const { newest, oldest, drive: [name, versionId] = [] } = own.receiver ?? own.controller;
    return [model, mode, assetsFolder, VENDOR_ID, productId, type, theme, newest, oldest, name, versionId];
  });
  expect(lines(catalogueRows)).toEqual(lines(benchRows));
});

it.each(Object.entries(modelsOnlyKnownAsDrives))(
  'has the same drive names for a %s as the program',
  (model, names) => {
    const rows = modelTable.filter(({ Model }) => Model === model);
    expect(rows.map(({ UdiskProductName }) => UdiskProductName)).toEqual(names);
    for (const name of names) expect(deviceModels.getDfuPackageByUDiskProductName(name, '')).not.toBeNull();
  },
);
