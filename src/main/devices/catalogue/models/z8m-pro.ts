import {
  mappableKeys,
  keyLabels,
  mappingList,
  nativeDiagonalLabels,
  nativeExtraLabels,
  nativeStickLabels,
} from '../keys.ts';
import { commonFields, mustUpdatePrompt, nativeMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';
import { throughYqDongle } from './yq-dongle.ts';

const editions = [
  { AssetsFolder: 'Z8MPro/Black', DeviceTypeThemeId: 0 },
  { AssetsFolder: 'Z8MPro/SelvaQuorin', DeviceTypeThemeId: 2, Theme: 'selvaquorin' },
  { AssetsFolder: 'Z8MPro/QWD', DeviceTypeThemeId: 3 },
];

export const z8MPro: ModelEntry = {
  ...commonFields,
  Model: 'Z8MPro',
  /** The key of a text that names the model in the player's language. */
  ProductName: 'QuenraPro',
  ProductType: 'Z8MPro',
  Cover: 'Z8MPro.png',
  PackedFirmware: [
    {
      ...mustUpdatePrompt,
      Type: 0,
      Version: '1.1.9',
      Path: 'packages/pc_update_QMT-Q418670(G_For_Z8MP_00_V1.19)_6602_V1.1_260316.bin',
      Identifier: 'Z8MPro',
      MinimumVersion: '1.1.5',
    },
  ],
  Proxy: 'Z8MPro',
  CanBeMuteAfterUpdate: true,
  Mapping: { ...keyLabels, ...nativeStickLabels, ...nativeDiagonalLabels, ...nativeExtraLabels },
  DefaultMapping: { C1: 'Sel', C2: 'Sel', C3: 'Sta', C4: 'Sta', T3: 'Camera', FL1: 'NC', FR1: 'NC' },
  MappingList: mappingList(),
  CanMappingKeys: mappableKeys(),
  SpecialMapping: {},
  Modes: editions.flatMap((edition) => [
    nativeMode({ Mode: 'Wired', ConfigModePid: 0x100e, DeviceTypeId: 3, ...edition }),
    throughYqDongle({ DeviceTypeId: 3, ...edition }),
  ]),
};
