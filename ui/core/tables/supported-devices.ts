import type { ModelName } from '#common/models.ts';

export interface SupportedDevice {
  productType: ModelName;
  /** The model's name; some are message keys. */
  mode: string;
  /** The edition that is shown until one was connected. */
  AssetsFolder: string;
  isBeta?: boolean;
  noBattery?: boolean;
  /** Not shown before one was connected. */
  isHidden?: boolean;
}

/** In the order of the device list. */
export const supportedDevices: readonly SupportedDevice[] = [
  { productType: 'V6', mode: 'VORLANE 2', AssetsFolder: 'V6/White' },
  { productType: 'Z9Pro', mode: 'Skorvath Pro', AssetsFolder: 'Z9Pro/Black' },
  { productType: 'Z8MPro', mode: 'QuenraPro', AssetsFolder: 'Z8MPro/Black' },
  {
    productType: 'Z9Lite',
    mode: 'Drevanth Lite',
    AssetsFolder: 'Z9Lite/White',
    noBattery: true,
  },
  { productType: 'Z8M2', mode: 'Quenra 2 Lite', AssetsFolder: 'Z8M2/White' },
  {
    productType: 'Z9CE',
    mode: 'Skorvath 8K',
    AssetsFolder: 'Z9CE/Default',
    noBattery: true,
    isHidden: true,
  },
  { productType: 'V7', mode: 'VORLANE 3', AssetsFolder: 'V7/White', isHidden: true },
  { productType: 'P6S', mode: 'QUENRA VISION', AssetsFolder: 'P6S/White', isHidden: true },
  { productType: 'H5ProCE', mode: 'H5 Pro 8K', AssetsFolder: 'H5ProCE/Gold', isHidden: true },
  { productType: 'W4_8K', mode: 'W4 8K', AssetsFolder: 'W4_8K/Black', isHidden: true },
  { productType: 'Z9XS', mode: 'Z9XS', AssetsFolder: 'Z9XS/White', isHidden: true },
];
