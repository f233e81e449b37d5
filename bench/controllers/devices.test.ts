import { expect, it } from 'vitest';
import { deviceModels } from '#main/devices/catalogue/device-models.ts';
import { driveKindOf } from '#main/devices/catalogue/drive-packages.ts';
import { modelTable } from '#main/devices/catalogue/model-table.ts';
import { connectables, driveNames, VENDOR } from './devices.ts';

/** One line for each. Several packages of a controller can have the same versions. */
const lines = (rows: readonly (readonly unknown[])[]): string[] =>
  [...new Set(rows.map((row) => row.join(' ')))].toSorted();

it('has controllers that are what the program’s catalogue takes them for', () => {
  const known = modelTable.flatMap(({ Model, PackedFirmware, Modes = [] }) =>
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
  const real = connectables.map(({ model, mode, assetsFolder, productId, type, theme, ...own }) => {
    const { newest, oldest, drive: [name, versionId] = [] } = own.receiver ?? own.controller;
    return [model, mode, assetsFolder, VENDOR, productId, type, theme, newest, oldest, name, versionId];
  });
  expect(lines(known)).toEqual(lines(real));
});

it.each(Object.entries(driveNames))('has drives of a %s that the program knows', (model, names) => {
  const rows = modelTable.filter(({ Model }) => Model === model);
  expect(rows.map(({ UdiskProductName }) => UdiskProductName)).toEqual(names);
  for (const name of names) expect(deviceModels.getDfuPackageByUDiskProductName(name, '')).not.toBeNull();
});
