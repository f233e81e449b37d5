import type { FirmwarePackage } from '#common/records/device.ts';
import { nativeMode, usagePages } from '../shared.ts';
import type { ModeEntry, ModelEntry } from '../types.ts';

const firmware: FirmwarePackage = {
  Type: 255,
  Version: '0250917A',
  Path: 'packages/Burn_QMT-Q619450_2977_V10_250917a.ufw',
  Identifier: 'YQDongle',
};

/** The USB product id of a receiver that several models share. */
export const YQ_DONGLE_ID = 0x103e;

export const yqDongle: ModelEntry = {
  Model: 'Z9Pro_Dongle',
  ProductName: 'Dongle',
  ProductType: 'Z9Pro_Dongle',
  Cover: 'Dongle.png',
  UdiskProductName: 'Q619450_V1.0',
  PackedFirmware: firmware,
};

type EditionFields = Pick<ModeEntry, 'AssetsFolder' | 'Theme' | 'DeviceTypeId' | 'DeviceTypeThemeId'>;

/** The mode in which an edition of a model is connected through the receiver that several models share. */
export const throughYqDongle = (edition: EditionFields): ModeEntry => ({
  ...nativeMode({ Mode: 'Wireless', ConfigModePid: YQ_DONGLE_ID, PackedFirmware: firmware, ...edition }),
  // These two usage pages have no effect, as the native library configures controllers in this mode.
  UsagePage: usagePages.rawReports,
  GamepadUsagePage: usagePages.none,
});
