import type { FirmwarePackage } from '#common/records/device.ts';
import { nativeMode } from '../shared.ts';
import type { ModeEntry, ModelEntry } from '../types.ts';

const firmware: FirmwarePackage = {
  Type: 255,
  Version: '0250917A',
  Path: 'packages/Burn_QMT-Q619450_2977_V10_250917a.ufw',
  Identifier: 'YQDongle',
  MD5: 'f415265c0b59a37ff0518aa8bf79b89d',
};

export const yqDongle: ModelEntry = {
  Model: 'Z9Pro_Dongle',
  ProductName: 'Dongle',
  ProductType: 'Z9Pro_Dongle',
  Cover: 'Dongle.png',
  UdiskProductName: 'Q619450_V1.0',
  PackedFirmware: firmware,
};

/** Several models share this dongle and its product id. */
export const throughYqDongle = (
  own: Pick<ModeEntry, 'AssetsFolder' | 'Theme' | 'DeviceTypeId' | 'DeviceTypeThemeId'>,
): ModeEntry => ({
  ...nativeMode({ Mode: 'Wireless', ConfigModePid: 0x103e, PackedFirmware: firmware, ...own }),
  UsagePage: 0xfff0,
  GamepadUsagePage: -1,
});
