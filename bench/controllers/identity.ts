import type { Device } from 'node-hid';
import { ControlError } from '../control/route.ts';
import type { Firmware } from './controller.ts';
import { deviceVariants, VENDOR_ID, type DeviceVariant } from './devices.ts';
import { models } from './models.ts';

/** Selects the controller to plug in, and its connection. The first variant that matches is used. */
export interface VariantRequest {
  model: string;
  /** "Wired" or "Wireless". */
  mode?: string;
  assetsFolder?: string;
  /** Selects one of several variants with the same mode and folder. */
  productId?: number;
  /**
   * Outdated firmware to start with, instead of the newest version. With `mode` "Wireless", it is the receiver's if
   * that can be updated.
   */
  firmware?: string;
}

/** A USB device, as the system describes it. */
export interface UsbDescription {
  vendorId: number;
  productId: number;
  address: number;
  productName: string;
  isHeadset?: true;
}

const GAMEPAD = { usagePage: 1, usage: 5 };

const hasSameIds = (variant: DeviceVariant, otherVariant: DeviceVariant): boolean =>
  variant.mode === otherVariant.mode &&
  variant.assetsFolder === otherVariant.assetsFolder &&
  variant.productId === otherVariant.productId;

/** Some editions differ only in the last digit of their firmware version. */
const hasSameLastDigit = ({ controller }: DeviceVariant, firmware?: string): boolean =>
  controller.newest.at(-1) === firmware?.at(-1);

/** Returns the first variant of the model that matches the request. */
export function findVariant({
  model,
  mode,
  assetsFolder,
  productId,
  firmware,
}: VariantRequest): DeviceVariant {
  const variants = deviceVariants.filter((variant) => variant.model === model);
  if (!variants.length)
    throw new ControlError(400, `No model "${model}"; there are ${Object.keys(models).join(', ')}`);
  const match = variants.find(
    (variant) =>
      variant.mode === (mode ?? variant.mode) &&
      variant.assetsFolder === (assetsFolder ?? variant.assetsFolder) &&
      variant.productId === (productId ?? variant.productId),
  );
  if (match) {
    const indistinguishable = variants.filter((variant) => hasSameIds(variant, match));
    return indistinguishable.find((variant) => hasSameLastDigit(variant, firmware)) ?? match;
  }
  const descriptions = variants.map(
    (variant) => `${variant.mode} ${variant.assetsFolder} (${variant.productId})`,
  );
  throw new ControlError(400, `${model} has only ${descriptions.join(', ')}`);
}

/** The newest firmware. */
export const newestFirmware = ({ controller, receiver }: DeviceVariant): Firmware => ({
  controller: controller.newest,
  ...(receiver && { dongle: receiver.newest }),
});

export const usbDescription = ({ model, productId }: DeviceVariant, port: number): UsbDescription => ({
  vendorId: VENDOR_ID,
  productId,
  address: port,
  productName: model,
});

/** The part of a path that the system makes from the port, as the controllers have no serial numbers. */
const instanceAt = (port: number): string => ((port * 0x9e3779b1) >>> 0).toString(16).padStart(8, '0');

function pathOf({ productId }: DeviceVariant, port: number, interfaceName: string): string {
  const [vid, pid] = [VENDOR_ID, productId].map((id) => id.toString(16).padStart(4, '0'));
  const instance = instanceAt(port);
  return `\\\\?\\hid#vid_${vid}&pid_${pid}&${interfaceName}#8&${instance}&0&0000#{4d1e55b2-f16f-11cf-88cb-001111000030}`;
}

/** The HID interface for settings. With the native library, the controller uses it for little more than its input. */
const settingsInterfaceOf = ({ model }: DeviceVariant): { usagePage: number; interface: number } =>
  models[model]?.native ?? { usagePage: 0xfff0, interface: 1 };

export const settingsPath = (variant: DeviceVariant, port: number): string =>
  pathOf(variant, port, `mi_0${settingsInterfaceOf(variant).interface}&col01`);

/** The HID interfaces of a controller: one for games, which the program doesn't use, and one for settings. */
export function hidInterfaces(variant: DeviceVariant, port: number, firmware: Firmware): Device[] {
  const { model, productId } = variant;
  const common = {
    vendorId: VENDOR_ID,
    productId,
    serialNumber: '',
    manufacturer: 'Velkora',
    product: model,
    release: parseInt(firmware.controller.replaceAll('.', ''), 16),
  };
  const { usagePage, interface: number } = settingsInterfaceOf(variant);
  const path = settingsPath(variant, port);
  const settingsInterface = { ...common, path, usagePage, interface: number, usage: 1 };
  // With the native library, the interface has a second collection that nobody uses.
  const unusedInterface = { ...settingsInterface, path: path.replace('col01', 'col02'), usage: 2 };
  return [
    { ...common, ...GAMEPAD, path: pathOf(variant, port, 'ig_00'), interface: 0 },
    ...(models[model]?.native ? [unusedInterface] : []),
    settingsInterface,
  ];
}
