import type { KnownModel } from '#common/models.ts';

/** A controller or a receiver, as something that takes firmware. */
interface Updatable {
  /** Its newest version. */
  newest: string;
  /** An older controller must be updated before it can be set up. */
  oldest?: string;
  /** What it calls itself as a drive. Many say nothing that counts after their name. */
  drive?: readonly [productName: string, versionId?: string];
}

interface Edition {
  /** Beside the model, in the name of its folder of pictures. */
  name: string;
  /** Product ids by cable, and through the receiver. */
  wired?: number;
  wireless?: number;
  /** The native library tells these. */
  type?: number;
  theme?: number;
  controller: Updatable;
  /** Absent when it never takes any. */
  receiver?: Updatable;
}

export const VENDOR = 0x7a1e;

const v6Receiver: Updatable = { newest: '1.2.1', drive: ['QX_V6_Dongle'] };
const yqReceiver: Updatable = { newest: '0250917A', drive: ['Q619450_V1.0'] };

const z8m2Receiver: Updatable = { newest: '2800', drive: ['AC632N_TRANS', 'M2DG'] };

const z8MPro = { type: 3, controller: { newest: '1.1.9', oldest: '1.1.5' }, receiver: yqReceiver };

const p6s: Updatable = { newest: '1180', oldest: '1140', drive: ['AC695X_TRANS', 'P6S\0'] };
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
 * What the controllers say of themselves. Never taken from the program's catalogue: the two check each other. Of
 * several editions that fit, the first is plugged in.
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
    // Made for other countries. Only its version tells.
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
      // A drive has room for four of these characters, so nobody knows it there.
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

/** What is only met as a drive, each colour under a name of its own. */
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

/** A way to connect one edition. */
export interface Connectable {
  model: string;
  mode: 'Wired' | 'Wireless';
  assetsFolder: string;
  productId: number;
  type?: number;
  theme?: number;
  controller: Updatable;
  /** Only while it is connected through one. */
  receiver?: Updatable;
}

function waysOf(model: string, { name, wired, wireless, receiver, ...own }: Edition): Connectable[] {
  const common = { model, assetsFolder: `${model}/${name}`, ...own };
  return [
    ...(wired ? [{ ...common, mode: 'Wired' as const, productId: wired }] : []),
    ...(wireless ? [{ ...common, mode: 'Wireless' as const, productId: wireless, receiver }] : []),
  ];
}

/** In the order in which they are preferred. */
export const connectables: readonly Connectable[] = Object.entries(devices).flatMap(([model, editions]) =>
  editions.flatMap((edition) => waysOf(model, edition)),
);
