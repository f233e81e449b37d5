import type { Device } from 'node-hid';
import { ControlError } from '../control/route.ts';
import type { Firmware } from './controller.ts';
import { connectables, VENDOR, type Connectable } from './devices.ts';
import { models } from './models.ts';

/** Which controller is to be plugged in, and how. */
export interface Wish {
  model: string;
  /** "Wired" or "Wireless". */
  mode?: string;
  assetsFolder?: string;
  /** Tells apart what has the same mode and folder. */
  productId?: number;
  /** An old version, in place of the newest. Through a receiver, it is the receiver's, if that takes any. */
  firmware?: string;
}

export interface UsbDescription {
  vendorId: number;
  productId: number;
  address: number;
  productName: string;
  isHeadset?: true;
}

const GAMEPAD = { usagePage: 1, usage: 5 };

const isTwin = (one: Connectable, other: Connectable): boolean =>
  one.mode === other.mode && one.assetsFolder === other.assetsFolder && one.productId === other.productId;

/** Where only the version tells two editions apart, its end does. */
const endsLike = ({ controller }: Connectable, firmware?: string): boolean =>
  controller.newest.at(-1) === firmware?.at(-1);

/** What is not asked for can be anything; the model's first one fits then. */
export function findConnectable({ model, mode, assetsFolder, productId, firmware }: Wish): Connectable {
  const ways = connectables.filter((one) => one.model === model);
  if (!ways.length)
    throw new ControlError(400, `No model "${model}"; there are ${Object.keys(models).join(', ')}`);
  const found = ways.find(
    (one) =>
      one.mode === (mode ?? one.mode) &&
      one.assetsFolder === (assetsFolder ?? one.assetsFolder) &&
      one.productId === (productId ?? one.productId),
  );
  if (found) return ways.find((one) => isTwin(one, found) && endsLike(one, firmware)) ?? found;
  const known = ways.map((one) => `${one.mode} ${one.assetsFolder} (${one.productId})`);
  throw new ControlError(400, `${model} has only ${known.join(', ')}`);
}

/** The newest that there is. */
export const firmwareOf = ({ controller, receiver }: Connectable): Firmware => ({
  controller: controller.newest,
  ...(receiver && { dongle: receiver.newest }),
});

export const usbDescription = ({ model, productId }: Connectable, port: number): UsbDescription => ({
  vendorId: VENDOR,
  productId,
  address: port,
  productName: model,
});

/** The system makes this of the port, as the controllers have no serial number. */
const instanceAt = (port: number): string => ((port * 0x9e3779b1) >>> 0).toString(16).padStart(8, '0');

function pathOf({ productId }: Connectable, port: number, part: string): string {
  const [vid, pid] = [VENDOR, productId].map((id) => id.toString(16).padStart(4, '0'));
  const instance = instanceAt(port);
  return `\\\\?\\hid#vid_${vid}&pid_${pid}&${part}#8&${instance}&0&0000#{4d1e55b2-f16f-11cf-88cb-001111000030}`;
}

/** The interface for settings, or what is beside the native library. */
const vendorInterface = ({ model }: Connectable): { usagePage: number; interface: number } =>
  models[model]?.native ?? { usagePage: 0xfff0, interface: 1 };

export const configurationPath = (connectable: Connectable, port: number): string =>
  pathOf(connectable, port, `mi_0${vendorInterface(connectable).interface}&col01`);

/** The interface for games, which the program leaves alone, and the one for settings. */
export function hidInterfaces(connectable: Connectable, port: number, firmware: Firmware): Device[] {
  const { model, productId } = connectable;
  const common = {
    vendorId: VENDOR,
    productId,
    serialNumber: '',
    manufacturer: 'Velkora',
    product: model,
    release: parseInt(firmware.controller.replaceAll('.', ''), 16),
  };
  const { usagePage, interface: number } = vendorInterface(connectable);
  const path = configurationPath(connectable, port);
  const settings = { ...common, path, usagePage, interface: number, usage: 1 };
  // Beside the native library, the interface has a part that nobody uses.
  const unused = { ...settings, path: path.replace('col01', 'col02'), usage: 2 };
  return [
    { ...common, ...GAMEPAD, path: pathOf(connectable, port, 'ig_00'), interface: 0 },
    ...(models[model]?.native ? [unused] : []),
    settings,
  ];
}
