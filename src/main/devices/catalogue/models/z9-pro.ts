import type { FirmwarePackage } from '#common/records/device.ts';
import { settings } from '../../../support/settings.ts';
import { canMappingKeys, keyLabels, mappingList, nativeExtraLabels, nativeStickLabels } from '../keys.ts';
import { controller, nativeMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';
import { throughYqDongle } from './yq-dongle.ts';

/** These controllers are updated by hand, as the manual page shows. */
const byHand = {
  Version: '2.0.6',
  MinimumVersion: '2.0.0',
  TipsText: 'ExternalUpdateTips',
  FallbackType: 'OpenManualLink',
  ManualLink: settings.z9ProManual,
};
const firmware: FirmwarePackage[] = [
  {
    ...byHand,
    Type: 0,
    Path: 'packages/pc_update_QMT-Q418207(G_For_Z9P_V2.06)_5FFD_V1.0_241112.bin',
    Identifier: 'Z9ProQ418207',
  },
  {
    ...byHand,
    Type: 2,
    Path: 'packages/pc_update_QMT-Q418211(G_For_Z9P_V2.06)_928E_V1.0_241118.bin',
    Identifier: 'Z9ProQ418211',
  },
];
const edition = { AssetsFolder: 'Z9Pro/Black', DeviceTypeId: 0, DeviceTypeThemeId: 0 };

export const z9Pro: ModelEntry = {
  ...controller,
  Model: 'Z9Pro',
  ProductName: 'Skorvath Pro',
  ProductType: 'Z9Pro',
  Cover: 'Z9Pro.png',
  PackedFirmware: firmware,
  Proxy: 'Z9Pro',
  Mapping: { ...keyLabels, ...nativeStickLabels, ...nativeExtraLabels },
  DefaultMapping: { C1: 'Sel', C2: 'Sel', C3: 'Sta', C4: 'Sta', T3: 'Camera' },
  MappingList: mappingList(),
  CanMappingKeys: canMappingKeys(),
  SpecialMapping: {},
  Modes: [nativeMode({ Mode: 'Wired', ConfigModePid: 0x1050, ...edition }), throughYqDongle(edition)],
};
