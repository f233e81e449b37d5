import { mappableKeys, extraKeys, keyLabels, macroMappingList, mappingList, stickLabels } from '../keys.ts';
import { buttonsOnly, commonFields, mustUpdatePrompt, profileNames, rawMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const AssetsFolder = 'Z9CE/Default';

export const z9ce: ModelEntry = {
  ...commonFields,
  Model: 'Z9CE',
  ProductName: 'Skorvath CE',
  ProductType: 'Z9CE',
  Cover: 'Z9CE.png',
  ManualLink: '',
  UdiskProductName: 'QX_Z9CE',
  PackedFirmware: {
    ...mustUpdatePrompt,
    Version: '2.3.3',
    Path: 'packages/QX_Z9CE_V233_Key.ufw',
    Identifier: 'Z9CE',
    MinimumVersion: '2.1.0',
  },
  Proxy: 'Z9CE',
  Mapping: {
    ...keyLabels,
    ...stickLabels,
    Ext1: 'C1',
    Ext2: 'C2',
    Ext3: 'C3',
    Ext4: 'C4',
    Ext5: 'T1',
    Ext6: 'T2',
    Ext7: 'T3',
    Ext8: 'TouchRightStick',
    Ext9: 'TouchABXY',
  },
  MappingList: mappingList('Shift'),
  MacorMappingList: macroMappingList,
  CanMappingKeys: [...mappableKeys(), ...extraKeys],
  SpecialMapping: {},
  features: profileNames,
  Modes: [
    rawMode({ Mode: 'Wired', ConfigModePid: 0x103d, AssetsFolder }),
    rawMode({ Mode: 'Wired', ConfigModePid: 0x090d, AssetsFolder, features: buttonsOnly }),
  ],
};
