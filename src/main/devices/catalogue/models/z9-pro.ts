import type { FirmwarePackage } from '#common/records/device.ts';
import { makerConstants } from '../../../support/maker-constants.ts';
import { mappableKeys, keyLabels, mappingList, nativeExtraLabels, nativeStickLabels } from '../keys.ts';
import { commonFields, nativeMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';
import { throughYqDongle } from './yq-dongle.ts';

/** Players install this firmware by hand. The program only opens the page of the manual that shows how. */
const manualUpdate = {
  Version: '2.0.6',
  MinimumVersion: '2.0.0',
  TipsText: 'ExternalUpdateTips',
  FallbackType: 'OpenManualLink',
  ManualLink: makerConstants.z9ProManual,
};
const firmware: FirmwarePackage[] = [
  {
    ...manualUpdate,
    Type: 0,
    Path: 'packages/pc_update_QMT-Q418207(G_For_Z9P_V2.06)_5FFD_V1.0_241112.bin',
    Identifier: 'Z9ProQ418207',
  },
  {
    ...manualUpdate,
    Type: 2,
    Path: 'packages/pc_update_QMT-Q418211(G_For_Z9P_V2.06)_928E_V1.0_241118.bin',
    Identifier: 'Z9ProQ418211',
  },
];
const edition = { AssetsFolder: 'Z9Pro/Black', DeviceTypeId: 0, DeviceTypeThemeId: 0 };

export const z9Pro: ModelEntry = {
  ...commonFields,
  Model: 'Z9Pro',
  ProductName: 'Skorvath Pro',
  ProductType: 'Z9Pro',
  Cover: 'Z9Pro.png',
  PackedFirmware: firmware,
  Proxy: 'Z9Pro',
  Mapping: { ...keyLabels, ...nativeStickLabels, ...nativeExtraLabels },
  DefaultMapping: { C1: 'Sel', C2: 'Sel', C3: 'Sta', C4: 'Sta', T3: 'Camera' },
  MappingList: mappingList(),
  CanMappingKeys: mappableKeys(),
  SpecialMapping: {},
  Modes: [nativeMode({ Mode: 'Wired', ConfigModePid: 0x1050, ...edition }), throughYqDongle(edition)],
};
