import type { KnownModel } from '#common/models.ts';

interface FirmwareInfo {
  newest: string;
  /** The program can't configure controllers with older versions, which must be updated first. */
  oldest?: string;
  /** The names that the device has as a drive, often only the first one. Undefined if it never becomes a drive. */
  drive?: readonly [productName: string, versionId?: string];
}

interface Edition {
  /** The folder of the edition's pictures, such as White in `V6/White`. */
  name: string;
  /** The USB product ids: on a cable, and through the receiver. */
  wiredId?: number;
  wirelessId?: number;
  /** The native library tells editions apart by `type` and `theme`. */
  type?: number;
  theme?: number;
  controller: FirmwareInfo;
  /** The receiver's firmware. Undefined if it can't be updated. */
  receiver?: FirmwareInfo;
}

export const VENDOR_ID = 0x7a1e;

const v6Receiver: FirmwareInfo = { newest: '1.2.1', drive: ['QX_V6_Dongle'] };
const yqReceiver: FirmwareInfo = { newest: '0250917A', drive: ['Q619450_V1.0'] };

const z8m2Receiver: FirmwareInfo = { newest: '2800', drive: ['AC632N_TRANS', 'M2DG'] };

const z8MPro = { type: 3, controller: { newest: '1.1.9', oldest: '1.1.5' }, receiver: yqReceiver };

const p6s: FirmwareInfo = { newest: '1180', oldest: '1140', drive: ['AC695X_TRANS', 'P6S\0'] };
const p6sEdition = {
  wiredId: 0x1141,
  wirelessId: 0x10bd,
  controller: p6s,
  receiver: { newest: '3200', oldest: '3200', drive: ['AC695X_TRANS', 'PSDG'] },
} as const;

const h5ProCE = {
  controller: { newest: '2.1.9', drive: ['QX_H5_Pro_CE_DV'] },
  receiver: { newest: '1.3.4', drive: ['QX_H5_Pro_CE_DG'] },
} as const;

/** What real controllers report. Don't copy this from the program's catalogue: a test compares the two. */
export const devices: Readonly<Record<KnownModel, readonly Edition[]>> = {
  V6: [
    {
      name: 'White',
      wiredId: 0x101d,
      wirelessId: 0x102a,
      controller: { newest: '1.2.3', drive: ['QX_V6_DEVICE'] },
      receiver: v6Receiver,
    },
    {
      name: 'White',
      wiredId: 0x1053,
      wirelessId: 0x100b,
      controller: { newest: '3.5.2', drive: ['QX_V6_ADC_DEVICE'] },
      receiver: v6Receiver,
    },
  ],
  Z9Pro: [
    {
      name: 'Black',
      wiredId: 0x1050,
      wirelessId: 0x103e,
      type: 0,
      theme: 0,
      controller: { newest: '2.0.6', oldest: '2.0.0' },
      receiver: yqReceiver,
    },
  ],
  Z8MPro: [
    { name: 'Black', wiredId: 0x100e, wirelessId: 0x103e, theme: 0, ...z8MPro },
    { name: 'SelvaQuorin', wiredId: 0x100e, wirelessId: 0x103e, theme: 2, ...z8MPro },
    { name: 'QWD', wiredId: 0x100e, wirelessId: 0x103e, theme: 3, ...z8MPro },
  ],
  Z9Lite: [{ name: 'White', wiredId: 0x1093, controller: { newest: '1.9.3', drive: ['Z9_Lite'] } }],
  Z8M2: [
    {
      name: 'White',
      wiredId: 0x100f,
      wirelessId: 0x1098,
      type: 0,
      controller: { newest: '8200', oldest: '5600', drive: ['AC695X_TRANS', 'M2LT'] },
      receiver: z8m2Receiver,
    },
    // The edition for other countries. Only the last digit of its firmware version tells it apart.
    {
      name: 'White',
      wiredId: 0x100f,
      type: 0,
      controller: { newest: '8201', oldest: '5601', drive: ['AC695X_TRANS', 'M2LT'] },
    },
  ],
  P6S: [
    { name: 'White', type: 0, ...p6sEdition },
    { name: 'Black', type: 1, ...p6sEdition },
    { name: 'RenaTovalis', type: 2, ...p6sEdition, controller: { ...p6s, newest: '1181', oldest: '1141' } },
    { name: 'Yora', type: 3, ...p6sEdition },
  ],
  Z9XS: [
    {
      name: 'White',
      wiredId: 0x105a,
      wirelessId: 0x10be,
      type: 0,
      // A drive only reports four characters of the second name, so the program can't recognise it.
      controller: { newest: '4041', oldest: '1000', drive: ['AC695X_TRANS', 'Z9XS\0'] },
    },
  ],
  Z9CE: [0x103d, 0x090d].map((wiredId) => ({
    name: 'Default',
    wiredId,
    controller: { newest: '2.3.3', oldest: '2.1.0', drive: ['QX_Z9CE'] },
  })),
  H5ProCE: [
    { name: 'Gold', wiredId: 0x10b7, wirelessId: 0x10b9, ...h5ProCE },
    { name: 'Gold', wiredId: 0x10cd, wirelessId: 0x10ce, ...h5ProCE },
    { name: 'Pixaro', wiredId: 0x10c5, wirelessId: 0x10c6, ...h5ProCE },
    { name: 'Mirelith', wiredId: 0x10fd, wirelessId: 0x10fe, ...h5ProCE },
    { name: 'Yora', wiredId: 0x10c7, wirelessId: 0x10c8, ...h5ProCE },
    { name: 'Courtan', wiredId: 0x10c9, wirelessId: 0x10ca, ...h5ProCE },
    { name: 'Gold', wiredId: 0x10cb, wirelessId: 0x10cc, ...h5ProCE },
    { name: 'Tessaly', wiredId: 0x1032, wirelessId: 0x1033, ...h5ProCE },
    { name: 'Gold', wiredId: 0x1034, wirelessId: 0x1035, ...h5ProCE },
    { name: 'GradientBlue', wiredId: 0x10fb, wirelessId: 0x10fc, ...h5ProCE },
  ],
  W4_8K: [
    {
      name: 'Black',
      wiredId: 0x108e,
      wirelessId: 0x109f,
      controller: { newest: '1.1.3', drive: ['QX_W4_DV'] },
      receiver: { newest: '1.0.5', drive: ['QX_W4_DG'] },
    },
  ],
};

/** Models that the program only knows as drives, with the name of the drive for each colour. */
export const modelsOnlyKnownAsDrives: Readonly<Record<string, readonly string[]>> = {
  H5se: [
    'PX_SL4702',
    'PX_SL4702_Orange',
    'PX_SL4702_Black',
    'PX_SL4702_Blue',
    'PX_SL4702_Gray',
    'PX_SL4702_Purple',
  ],
};

/** An edition with one of its connections: by cable, or through its receiver. */
export interface DeviceVariant {
  model: string;
  mode: 'Wired' | 'Wireless';
  assetsFolder: string;
  productId: number;
  type?: number;
  theme?: number;
  controller: FirmwareInfo;
  /**
   * The receiver. Undefined if the controller is connected by cable, or if the receiver's firmware can't be updated.
   */
  receiver?: FirmwareInfo;
}

/** Returns the wired and the wireless variant of an edition, or the only one that it has. */
function variantsOf(model: string, edition: Edition): DeviceVariant[] {
  const { name, wiredId, wirelessId, receiver, ...commonProperties } = edition;
  const common = { model, assetsFolder: `${model}/${name}`, ...commonProperties };
  const variants: DeviceVariant[] = [];
  if (wiredId) variants.push({ ...common, mode: 'Wired', productId: wiredId });
  if (wirelessId) variants.push({ ...common, mode: 'Wireless', productId: wirelessId, receiver });
  return variants;
}

/** The variants of all editions, in the order of `devices`. The first one that matches a request is plugged in. */
export const deviceVariants: readonly DeviceVariant[] = Object.entries(devices).flatMap(([model, editions]) =>
  editions.flatMap((edition) => variantsOf(model, edition)),
);
