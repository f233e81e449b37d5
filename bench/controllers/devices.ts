import type { KnownModel } from '#common/models.ts';

/** The firmware of a controller or a receiver. */
interface FirmwareInfo {
  /** The newest version. */
  newest: string;
  /** The oldest version with which the program can configure the controller. Older ones must be updated first. */
  oldest?: string;
  /** The names that the device reports as a removable drive. Many are recognised by the product name alone. */
  drive?: readonly [productName: string, versionId?: string];
}

interface Edition {
  /** The edition's folder of pictures, such as White in `V6/White`. */
  name: string;
  /** The USB product ids of the controller on a cable, and of its receiver. */
  wired?: number;
  wireless?: number;
  /** The edition's numbers, as the native library returns them. */
  type?: number;
  theme?: number;
  controller: FirmwareInfo;
  /** Undefined if the receiver's firmware can't be updated. */
  receiver?: FirmwareInfo;
}

export const VENDOR_ID = 0x7a1e;

const v6Receiver: FirmwareInfo = { newest: '1.2.1', drive: ['QX_V6_Dongle'] };
const yqReceiver: FirmwareInfo = { newest: '0250917A', drive: ['Q619450_V1.0'] };

const z8m2Receiver: FirmwareInfo = { newest: '2800', drive: ['AC632N_TRANS', 'M2DG'] };

const z8MPro = { type: 3, controller: { newest: '1.1.9', oldest: '1.1.5' }, receiver: yqReceiver };

const p6s: FirmwareInfo = { newest: '1180', oldest: '1140', drive: ['AC695X_TRANS', 'P6S\0'] };
const p6sEdition = {
  wired: 0x1141,
  wireless: 0x10bd,
  controller: p6s,
  receiver: { newest: '3200', oldest: '3200', drive: ['AC695X_TRANS', 'PSDG'] },
} as const;

const h5ProCE = {
  controller: { newest: '2.1.9', drive: ['QX_H5_Pro_CE_DV'] },
  receiver: { newest: '1.3.4', drive: ['QX_H5_Pro_CE_DG'] },
} as const;

/**
 * What the real controllers report about themselves. Don't copy it from the program's catalogue: a test compares the
 * two. If several editions match a request, the first one is plugged in.
 */
export const devices: Readonly<Record<KnownModel, readonly Edition[]>> = {
  V6: [
    {
      name: 'White',
      wired: 0x101d,
      wireless: 0x102a,
      controller: { newest: '1.2.3', drive: ['QX_V6_DEVICE'] },
      receiver: v6Receiver,
    },
    {
      name: 'White',
      wired: 0x1053,
      wireless: 0x100b,
      controller: { newest: '3.5.2', drive: ['QX_V6_ADC_DEVICE'] },
      receiver: v6Receiver,
    },
  ],
  Z9Pro: [
    {
      name: 'Black',
      wired: 0x1050,
      wireless: 0x103e,
      type: 0,
      theme: 0,
      controller: { newest: '2.0.6', oldest: '2.0.0' },
      receiver: yqReceiver,
    },
  ],
  Z8MPro: [
    { name: 'Black', wired: 0x100e, wireless: 0x103e, theme: 0, ...z8MPro },
    { name: 'SelvaQuorin', wired: 0x100e, wireless: 0x103e, theme: 2, ...z8MPro },
    { name: 'QWD', wired: 0x100e, wireless: 0x103e, theme: 3, ...z8MPro },
  ],
  Z9Lite: [{ name: 'White', wired: 0x1093, controller: { newest: '1.9.3', drive: ['Z9_Lite'] } }],
  Z8M2: [
    {
      name: 'White',
      wired: 0x100f,
      wireless: 0x1098,
      type: 0,
      controller: { newest: '8200', oldest: '5600', drive: ['AC695X_TRANS', 'M2LT'] },
      receiver: z8m2Receiver,
    },
    // The edition for other countries. Only its firmware version tells it apart.
    {
      name: 'White',
      wired: 0x100f,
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
      wired: 0x105a,
      wireless: 0x10be,
      type: 0,
      // A drive only reports four of these characters, so the program can't recognise a Z9XS as a drive.
      controller: { newest: '4041', oldest: '1000', drive: ['AC695X_TRANS', 'Z9XS\0'] },
    },
  ],
  Z9CE: [0x103d, 0x090d].map((wired) => ({
    name: 'Default',
    wired,
    controller: { newest: '2.3.3', oldest: '2.1.0', drive: ['QX_Z9CE'] },
  })),
  H5ProCE: [
    { name: 'Gold', wired: 0x10b7, wireless: 0x10b9, ...h5ProCE },
    { name: 'Gold', wired: 0x10cd, wireless: 0x10ce, ...h5ProCE },
    { name: 'Pixaro', wired: 0x10c5, wireless: 0x10c6, ...h5ProCE },
    { name: 'Mirelith', wired: 0x10fd, wireless: 0x10fe, ...h5ProCE },
    { name: 'Yora', wired: 0x10c7, wireless: 0x10c8, ...h5ProCE },
    { name: 'Courtan', wired: 0x10c9, wireless: 0x10ca, ...h5ProCE },
    { name: 'Gold', wired: 0x10cb, wireless: 0x10cc, ...h5ProCE },
    { name: 'Tessaly', wired: 0x1032, wireless: 0x1033, ...h5ProCE },
    { name: 'Gold', wired: 0x1034, wireless: 0x1035, ...h5ProCE },
    { name: 'GradientBlue', wired: 0x10fb, wireless: 0x10fc, ...h5ProCE },
  ],
  W4_8K: [
    {
      name: 'Black',
      wired: 0x108e,
      wireless: 0x109f,
      controller: { newest: '1.1.3', drive: ['QX_W4_DV'] },
      receiver: { newest: '1.0.5', drive: ['QX_W4_DG'] },
    },
  ],
};

/** Models that the program only meets as removable drives. Each colour has its own product name. */
export const driveNames: Readonly<Record<string, readonly string[]>> = {
  H5se: [
    'PX_SL4702',
    'PX_SL4702_Orange',
    'PX_SL4702_Black',
    'PX_SL4702_Blue',
    'PX_SL4702_Gray',
    'PX_SL4702_Purple',
  ],
};

/** One edition with one kind of connection: by cable, or through its receiver. */
export interface DeviceVariant {
  model: string;
  mode: 'Wired' | 'Wireless';
  assetsFolder: string;
  productId: number;
  type?: number;
  theme?: number;
  controller: FirmwareInfo;
  /** Undefined if the controller is connected by cable. */
  receiver?: FirmwareInfo;
}

function variantsOf(
  model: string,
  { name, wired, wireless, receiver, ...properties }: Edition,
): DeviceVariant[] {
  const common = { model, assetsFolder: `${model}/${name}`, ...properties };
  return [
    ...(wired ? [{ ...common, mode: 'Wired' as const, productId: wired }] : []),
    ...(wireless ? [{ ...common, mode: 'Wireless' as const, productId: wireless, receiver }] : []),
  ];
}

/** All variants. If several match a request, the first one is used. */
export const deviceVariants: readonly DeviceVariant[] = Object.entries(devices).flatMap(([model, editions]) =>
  editions.flatMap((edition) => variantsOf(model, edition)),
);
