import type { ModelName } from '#common/models.ts';

export interface SupportedDevice {
  productType: ModelName;
  /** The model's name for the player, or the key of a text with that name. */
  mode: string;
  /** The edition that is shown until the player has connected a controller of this model. */
  AssetsFolder: string;
  isBeta?: boolean;
  noBattery?: boolean;
  /** The device list only shows the model once the player has connected a controller of this model. */
  isHidden?: boolean;
}

const rows = {
  V6: { mode: 'VORLANE 2', AssetsFolder: 'V6/White' },
  Z9Pro: { mode: 'Skorvath Pro', AssetsFolder: 'Z9Pro/Black' },
  Z8MPro: { mode: 'QuenraPro', AssetsFolder: 'Z8MPro/Black' },
  Z9Lite: { mode: 'Drevanth Lite', AssetsFolder: 'Z9Lite/White', noBattery: true },
  Z8M2: { mode: 'Quenra 2 Lite', AssetsFolder: 'Z8M2/White' },
  Z9CE: { mode: 'Skorvath 8K', AssetsFolder: 'Z9CE/Default', noBattery: true, isHidden: true },
  V7: { mode: 'VORLANE 3', AssetsFolder: 'V7/White', isHidden: true },
  P6S: { mode: 'QUENRA VISION', AssetsFolder: 'P6S/White', isHidden: true },
  H5ProCE: { mode: 'H5 Pro 8K', AssetsFolder: 'H5ProCE/Gold', isHidden: true },
  W4_8K: { mode: 'W4 8K', AssetsFolder: 'W4_8K/Black', isHidden: true },
  Z9XS: { mode: 'Z9XS', AssetsFolder: 'Z9XS/White', isHidden: true },
} as const satisfies Record<Exclude<ModelName, 'Solvanta'>, Omit<SupportedDevice, 'productType'>>;

export type FirstEdition = (typeof rows)[keyof typeof rows]['AssetsFolder'];

/** All models of the device list, in its order. The list never shows the model Solvanta. */
export const supportedDevices: readonly SupportedDevice[] = Object.entries(rows).map(
  ([productType, row]) => ({ productType: productType as ModelName, ...row }),
);
