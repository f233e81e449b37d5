import type { FirmwarePackage } from '#common/records/device.ts';
import { nativeMode } from '../shared.ts';
import type { ModeEntry, ModelEntry } from '../types.ts';

const firmware: FirmwarePackage = {
  Type: 255,
  Version: '0250917A',
  Path: 'packages/Burn_QMT-Q619450_2977_V10_250917a.ufw',
  Identifier: 'YQDongle',
};

/** Several models share it. */
export const YQ_DONGLE_ID = 0x103e;

export const yqDongle: ModelEntry = {
  Model: 'Z9Pro_Dongle',
  ProductName: 'Dongle',
  ProductType: 'Z9Pro_Dongle',
  Cover: 'Dongle.png',
  UdiskProductName: 'Q619450_V1.0',
  PackedFirmware: firmware,
};

export const throughYqDongle = (
  own: Pick<ModeEntry, 'AssetsFolder' | 'Theme' | 'DeviceTypeId' | 'DeviceTypeThemeId'>,
): ModeEntry => ({
  ...nativeMode({ Mode: 'Wireless', ConfigModePid: YQ_DONGLE_ID, PackedFirmware: firmware, ...own }),
  UsagePage: 0xfff0,
  GamepadUsagePage: -1,
});
