import type { FirmwarePackage } from '#common/records/device.ts';
import { mappableKeys, extraKeys, keyLabels, macroMappingList, mappingList, stickLabels } from '../keys.ts';
import { commonFields, profileNames, rawMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const dongle: FirmwarePackage = {
  Version: '1.0.5',
  Path: 'packages/QX_W4_DG_V105_Key.ufw',
  Identifier: 'W4_8KDongle',
};
const AssetsFolder = 'W4_8K/Black';

export const w4_8k: ModelEntry[] = [
  {
    ...commonFields,
    Model: 'W4_8K',
    ProductName: 'W4 8K',
    ProductType: 'W4_8K',
    Cover: 'W4_8K.png',
    ManualLink: '',
    UdiskProductName: 'QX_W4_DV',
    PackedFirmware: {
      Version: '1.1.3',
      Path: 'packages/QX_W4_DV_V113_Key.ufw',
      Identifier: 'W4_8K',
      EstimatedDuration: 35,
    },
    Proxy: 'W4_8K',
    Mapping: {
      ...keyLabels,
      ...stickLabels,
      FL2: 'L5',
      FR2: 'R5',
      FL3: 'L6',
      FR3: 'R6',
      Camera: 'Screenshot',
    },
    MappingList: mappingList('Shift'),
    MacorMappingList: macroMappingList,
    CanMappingKeys: [...mappableKeys('FL2', 'FR2', 'FL3', 'FR3'), ...extraKeys],
    SpecialMapping: {},
    features: { ...profileNames, StickDirectionMapping: 'enabled' },
    Modes: [
      rawMode({ Mode: 'Wired', ConfigModePid: 0x108e, AssetsFolder }),
      rawMode({ Mode: 'Wireless', ConfigModePid: 0x109f, AssetsFolder, PackedFirmware: dongle }),
    ],
  },
  {
    Model: 'QX_W4_8K_DG',
    ProductName: 'W4 8K Dongle',
    ProductType: 'QX_W4_8K_DG',
    Cover: 'Dongle.png',
    UdiskProductName: 'QX_W4_DG',
    PackedFirmware: dongle,
  },
];
