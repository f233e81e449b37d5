import { mappableKeys, keyLabels, mappingList, stickLabels } from '../keys.ts';
import { commonFields, rawMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const targets = mappingList('Mute', 'Shift');

export const z9Lite: ModelEntry = {
  ...commonFields,
  Model: 'Z9Lite',
  ProductName: 'Drevanth Lite',
  ProductType: 'Z9Lite',
  Cover: 'Z9Lite-White.png',
  ManualLink: '',
  UdiskProductName: 'Z9_Lite',
  PackedFirmware: {
    Version: '1.9.3',
    Path: 'packages/Z9_Lite_V193_Key.ufw',
    Identifier: 'Z9Lite',
  },
  Proxy: 'Z9Lite',
  Mapping: { ...keyLabels, ...stickLabels },
  MappingList: targets,
  CanMappingKeys: mappableKeys(),
  SpecialMapping: { FL1: targets, FR1: targets },
  Modes: [rawMode({ Mode: 'Wired', ConfigModePid: 0x1093, AssetsFolder: 'Z9Lite/White' })],
};
