import type { FirmwarePackage } from '#common/records/device.ts';
import type { ModelEntry } from '../types.ts';

const firmware: FirmwarePackage = {
  Version: '6.5.2',
  Path: 'packages/PX_SL4702_V652_Key.ufw',
  Identifier: 'H5SE',
};

/** The H5 SE, which this program can flash, but not configure. As a drive, each colour has its own product name. */
export const h5se: ModelEntry[] = ['', '_Orange', '_Black', '_Blue', '_Gray', '_Purple'].map((colour) => ({
  Model: 'H5se',
  ProductName: 'Velkora-H5 SE/HE Controller for Xbox',
  ProductType: 'PX4702',
  Cover: 'H5se.png',
  UdiskProductName: `PX_SL4702${colour}`,
  PackedFirmware: firmware,
}));
