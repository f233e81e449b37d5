import type { FirmwarePackage } from '#common/records/device.ts';
import { mappableKeys, keyLabels, mappingList, nativeDiagonalLabels, nativeStickLabels } from '../keys.ts';
import { commonFields, mustUpdatePrompt, nativeMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

/** The oldest firmware version with which the controller's profiles can be read. */
export const OLDEST_READABLE = '5600';

const firmware: FirmwarePackage[] = [
  {
    ...mustUpdatePrompt,
    Type: 'Internal',
    Version: '8200',
    Path: 'packages/Z8Mlite2_V82_2026-04-23.ufw',
    Identifier: 'Z8M2Internal',
    MinimumVersion: OLDEST_READABLE,
  },
  {
    ...mustUpdatePrompt,
    Type: 'International',
    Version: '8201',
    Path: 'packages/Z8Mlite2_V182_2026-04-24.ufw',
    Identifier: 'Z8M2International',
    MinimumVersion: '5601',
  },
];
const dongle = {
  UdiskProductName: 'AC632N_TRANS',
  UDiskVersionId: 'M2DG',
  PackedFirmware: {
    Type: 'Internal',
    Version: '2800',
    Path: 'packages/Z8M_2_LITE_DOG_V28_2025_11_05.ufw',
    Identifier: 'Z8M2Dongle',
  },
};
const edition = { AssetsFolder: 'Z8M2/White', DeviceTypeId: 0 };

export const z8m2: ModelEntry[] = [
  {
    ...commonFields,
    Model: 'Z8M2',
    ProductName: 'Quenra 2 Lite',
    ProductType: 'Z8M2',
    Cover: 'Z8M2.png',
    UdiskProductName: 'AC695X_TRANS',
    UDiskVersionId: 'M2LT',
    PackedFirmware: firmware,
    PackageByTimeZone: true,
    Proxy: 'Z8M2',
    Mapping: { ...keyLabels, ...nativeStickLabels, ...nativeDiagonalLabels },
    DefaultMapping: {},
    MappingList: mappingList(),
    CanMappingKeys: mappableKeys(),
    SpecialMapping: {},
    Modes: [
      nativeMode({ Mode: 'Wired', ConfigModePid: 0x100f, ...edition }),
      nativeMode({ Mode: 'Wireless', ConfigModePid: 0x1098, ...edition, ...dongle }),
    ],
  },
  {
    ...dongle,
    Model: 'Z8M2_Dongle',
    ProductName: 'Dongle',
    ProductType: 'Z8M2_Dongle',
    Cover: 'Dongle.png',
  },
];
