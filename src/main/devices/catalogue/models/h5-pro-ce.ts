import type { FirmwarePackage } from '#common/records/device.ts';
import { mappableKeys, extraKeys, keyLabels, macroMappingList, mappingList, stickLabels } from '../keys.ts';
import { buttonsOnly, commonFields, profileNames, rawMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const dongle: FirmwarePackage = {
  Version: '1.3.4',
  Path: 'packages/QX_H5_Pro_CE_DG_V134_Key.ufw',
  Identifier: 'H5ProCEDongle',
};

const editions = [
  { AssetsFolder: 'H5ProCE/Gold', wired: 0x10b7, wireless: 0x10b9 },
  { AssetsFolder: 'H5ProCE/Gold', wired: 0x10cd, wireless: 0x10ce, features: buttonsOnly },
  { AssetsFolder: 'H5ProCE/Pixaro', wired: 0x10c5, wireless: 0x10c6 },
  { AssetsFolder: 'H5ProCE/Mirelith', wired: 0x10fd, wireless: 0x10fe },
  { AssetsFolder: 'H5ProCE/Yora', wired: 0x10c7, wireless: 0x10c8 },
  { AssetsFolder: 'H5ProCE/Courtan', wired: 0x10c9, wireless: 0x10ca },
  { AssetsFolder: 'H5ProCE/Gold', wired: 0x10cb, wireless: 0x10cc },
  { AssetsFolder: 'H5ProCE/Tessaly', wired: 0x1032, wireless: 0x1033 },
  { AssetsFolder: 'H5ProCE/Gold', wired: 0x1034, wireless: 0x1035 },
  { AssetsFolder: 'H5ProCE/GradientBlue', wired: 0x10fb, wireless: 0x10fc },
];

export const h5ProCE: ModelEntry[] = [
  {
    ...commonFields,
    Model: 'H5ProCE',
    ProductName: 'H5 Pro 8K',
    ProductType: 'H5ProCE',
    Cover: 'H5ProCE.png',
    ManualLink: '',
    UdiskProductName: 'QX_H5_Pro_CE_DV',
    PackedFirmware: {
      Version: '2.1.9',
      Path: 'packages/QX_H5_Pro_CE_DV_V219_Key.ufw',
      Identifier: 'H5ProCE',
      EstimatedDuration: 35,
    },
    Proxy: 'H5ProCE',
    Mapping: { ...keyLabels, ...stickLabels, FL2: 'L5', FR2: 'R5', Camera: 'Screenshot' },
    MappingList: mappingList('Shift'),
    MacorMappingList: macroMappingList,
    CanMappingKeys: [...mappableKeys(), ...extraKeys],
    SpecialMapping: {},
    features: profileNames,
    Modes: editions.flatMap(({ wired, wireless, ...edition }) => [
      rawMode({ Mode: 'Wired', ConfigModePid: wired, ...edition }),
      rawMode({ Mode: 'Wireless', ConfigModePid: wireless, ...edition, PackedFirmware: dongle }),
    ]),
  },
  {
    Model: 'QX_H5_Pro_CE_DG',
    ProductName: 'H5 Pro CE Dongle',
    ProductType: 'QX_H5_Pro_CE_DG',
    Cover: 'Dongle.png',
    UdiskProductName: 'QX_H5_Pro_CE_DG',
    PackedFirmware: dongle,
  },
];
