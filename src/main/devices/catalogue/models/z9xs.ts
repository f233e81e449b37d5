import { mappableKeys, keyLabels, mappingList, nativeDiagonalLabels, nativeStickLabels } from '../keys.ts';
import { commonFields, mustUpdatePrompt, nativeMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const edition = { AssetsFolder: 'Z9XS/White', DeviceTypeId: 0 };

export const z9xs: ModelEntry = {
  ...commonFields,
  Model: 'Z9XS',
  ProductName: 'Z9XS',
  ProductType: 'Z9XS',
  Cover: 'Z9XS-White.png',
  UdiskProductName: 'AC695X_TRANS',
  UDiskVersionId: 'Z9XS\0',
  PackedFirmware: [
    {
      ...mustUpdatePrompt,
      Version: '4041',
      Path: 'packages/Z9XS_Updater-40.dat',
      Identifier: 'Z9XS',
      MinimumVersion: '1000',
      EstimatedDuration: 30,
    },
  ],
  Proxy: 'Z9XS',
  Mapping: { ...keyLabels, ...nativeStickLabels, ...nativeDiagonalLabels },
  DefaultMapping: {},
  MappingList: mappingList(),
  CanMappingKeys: mappableKeys(),
  SpecialMapping: {},
  features: { ManualFirmwarePackageUpdate: 'enabled' },
  Modes: [
    nativeMode({ Mode: 'Wired', ConfigModePid: 0x105a, ...edition }),
    nativeMode({ Mode: 'Wireless', ConfigModePid: 0x10be, ...edition }),
  ],
};
