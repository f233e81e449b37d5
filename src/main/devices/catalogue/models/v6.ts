import type { FirmwarePackage } from '#common/records/device.ts';
import { mappableKeys, keyLabels, mappingList, stickLabels } from '../keys.ts';
import { commonFields, rawMode } from '../shared.ts';
import type { ModelEntry } from '../types.ts';

const dongle: FirmwarePackage = {
  Version: '1.2.1',
  Path: 'packages/QX_V6_Dongle_V121_Key.ufw',
  Identifier: 'V6Dongle',
};
const AssetsFolder = 'V6/White';
const targets = mappingList('Mute', 'Shift');

export const v6: ModelEntry[] = [
  {
    ...commonFields,
    Model: 'V6',
    ProductName: 'VORLANE 2',
    ProductType: 'V6',
    Cover: 'V6-White.png',
    ManualLink: '',
    UdiskProductName: 'QX_V6_DEVICE',
    PackedFirmware: {
      Version: '1.2.3',
      Path: 'packages/QX_V6_DEVICE_V123_Key.ufw',
      Identifier: 'V6',
    },
    Proxy: 'V6',
    Mapping: { ...keyLabels, ...stickLabels },
    MappingList: targets,
    CanMappingKeys: mappableKeys(),
    SpecialMapping: { FL1: targets, FR1: targets },
    Modes: [
      rawMode({ Mode: 'Wired', ConfigModePid: 0x101d, AssetsFolder }),
      rawMode({ Mode: 'Wireless', ConfigModePid: 0x102a, AssetsFolder, PackedFirmware: dongle }),
      rawMode({
        Mode: 'Wired',
        ConfigModePid: 0x1053,
        AssetsFolder,
        UdiskProductName: 'QX_V6_ADC_DEVICE',
        PackedFirmware: {
          Version: '3.5.2',
          Path: 'packages/QX_V6_ADC_DEVICE_V352_Key.ufw',
          Identifier: 'V6ADC',
        },
      }),
      rawMode({ Mode: 'Wireless', ConfigModePid: 0x100b, AssetsFolder, PackedFirmware: dongle }),
    ],
  },
  {
    Model: 'QX_V6_Dongle',
    ProductName: 'V6 Dongle',
    ProductType: 'QX_V6_Dongle',
    Cover: 'Dongle.png',
    UdiskProductName: 'QX_V6_Dongle',
    PackedFirmware: dongle,
  },
];
