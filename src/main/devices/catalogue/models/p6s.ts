import type { FirmwarePackage } from '#common/records/device.ts';
import { mappableKeys, keyLabels, mappingList, nativeDiagonalLabels, nativeStickLabels } from '../keys.ts';
import { commonFields, mustUpdatePrompt, nativeMode, profileNames } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const standard: FirmwarePackage = {
  ...mustUpdatePrompt,
  Version: '1180',
  Path: 'packages/P6S_RM3427_V1180_2026_07_14.ufw',
  Identifier: 'P6S',
  MinimumVersion: '1140',
};
const renaTovalis: FirmwarePackage = {
  ...mustUpdatePrompt,
  Version: '1181',
  Path: 'packages/P6S_RM3427_RenaTovalis_V1181_2026_07_14.ufw',
  Identifier: 'P6S',
  MinimumVersion: '1141',
};
const dongle: FirmwarePackage = {
  ...mustUpdatePrompt,
  Version: '3200',
  Path: 'packages/P6S_DOG_RM3432_V32_2026_06_24.ufw',
  Identifier: 'P6SDongle',
  MinimumVersion: '3200',
};
const editions = [
  { DeviceTypeId: 0, AssetsFolder: 'P6S/White', firmware: standard },
  { DeviceTypeId: 1, AssetsFolder: 'P6S/Black', firmware: standard },
  { DeviceTypeId: 2, AssetsFolder: 'P6S/RenaTovalis', firmware: renaTovalis },
  { DeviceTypeId: 3, AssetsFolder: 'P6S/Yora', firmware: standard },
];

export const p6s: ModelEntry[] = [
  {
    ...commonFields,
    Model: 'P6S',
    ProductName: 'QUENRA VISION',
    ProductType: 'P6S',
    Cover: 'P6S-White.png',
    UdiskProductName: 'AC695X_TRANS',
    UDiskVersionId: 'P6S\0',
    PackedFirmware: editions.map(({ DeviceTypeId, firmware }) => ({ ...firmware, Type: DeviceTypeId })),
    Proxy: 'P6S',
    Mapping: { ...keyLabels, ...nativeStickLabels, ...nativeDiagonalLabels },
    DefaultMapping: {},
    MappingList: mappingList('Shift'),
    CanMappingKeys: mappableKeys(),
    SpecialMapping: {},
    features: { ManualFirmwarePackageUpdate: 'enabled', ...profileNames },
    Modes: editions.flatMap(({ firmware, ...edition }) => [
      nativeMode({ Mode: 'Wired', ConfigModePid: 0x1141, ...edition, PackedFirmware: firmware }),
      nativeMode({
        Mode: 'Wireless',
        ConfigModePid: 0x10bd,
        ...edition,
        PackedFirmware: dongle,
        Cover: 'Dongle.png',
      }),
    ]),
  },
  {
    Model: 'P6S_Dongle',
    ProductName: 'P6S Dongle',
    ProductType: 'P6S_Dongle',
    Cover: 'Dongle.png',
    UdiskProductName: 'AC695X_TRANS',
    UDiskVersionId: 'PSDG',
    PackedFirmware: dongle,
  },
];
