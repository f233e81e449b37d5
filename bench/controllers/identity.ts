import type { Device } from 'node-hid';
import { ControlError } from '../control/route.ts';
import type { Firmware } from './controller.ts';
import { deviceVariants, VENDOR_ID, type DeviceVariant } from './devices.ts';
import type { HidInterface } from './family.ts';
import { models } from './models.ts';

/** Says which controller to plug in: the first one with all members that are given here. */
export interface VariantRequest {
  model: string;
  /** "Wired" or "Wireless". */
  mode?: string;
  assetsFolder?: string;
  /** Decides between variants with the same mode and folder. */
  productId?: number;
  /** An outdated firmware version, of the receiver if that can be updated. By default, the firmware is the newest. */
  firmware?: string;
}

export interface UsbDescription {
  vendorId: number;
  productId: number;
  /** No other connected USB device has the same number. */
  address: number;
  productName: string;
  isHeadset?: true;
}

/** The usage by which the system recognises the HID interface for games. */
const GAMEPAD = { usagePage: 1, usage: 5 };

/** The id that Windows has for the class of HID interfaces. */
export const HID_INTERFACE_CLASS = '4d1e55b2-f16f-11cf-88cb-001111000030';

/** Whether a variant has everything that the request mentions. */
const matches = (
  variant: DeviceVariant,
  { mode = variant.mode, assetsFolder = variant.assetsFolder, productId = variant.productId }: VariantRequest,
): boolean =>
  variant.mode === mode && variant.assetsFolder === assetsFolder && variant.productId === productId;

const describeVariant = ({ mode, assetsFolder, productId }: DeviceVariant): string =>
  `${mode} ${assetsFolder} (${productId})`;

/**
 * Returns the first variant that matches the request. If others only differ in their firmware, its version decides.
 * Throws if no variant matches.
 */
export function findVariant(request: VariantRequest): DeviceVariant {
  const { model, firmware } = request;
  const variants = deviceVariants.filter((variant) => variant.model === model);
  if (!variants.length)
    throw new ControlError(400, `No model "${model}"; there are ${Object.keys(models).join(', ')}`);
  const firstMatch = variants.find((variant) => matches(variant, request));
  if (!firstMatch)
    throw new ControlError(400, `${model} has only ${variants.map(describeVariant).join(', ')}`);
  if (!firmware) return firstMatch;

  const { mode, assetsFolder, productId } = firstMatch;
  const similarVariants = variants.filter((variant) =>
    matches(variant, { model, mode, assetsFolder, productId }),
  );
  // The last digit of their firmware versions tells similar variants apart.
  const lastDigit = firmware.at(-1);
  return similarVariants.find(({ controller }) => controller.newest.at(-1) === lastDigit) ?? firstMatch;
}

/** Returns the newest firmware versions of a variant. The receiver's is missing if the receiver can't be updated. */
export const newestFirmware = ({ controller, receiver }: DeviceVariant): Firmware => ({
  controller: controller.newest,
  ...(receiver && { receiver: receiver.newest }),
});

export const usbDescription = ({ model, productId }: DeviceVariant, portNumber: number): UsbDescription => ({
  vendorId: VENDOR_ID,
  productId,
  address: portNumber,
  productName: model,
});

/** The part of a HID path by which Windows tells ports apart. The factor makes it look as random as real ones. */
const instanceAt = (portNumber: number): string =>
  ((portNumber * 0x9e3779b1) >>> 0).toString(16).padStart(8, '0');

/** The path of a HID interface, as Windows writes it. `interfaceName` is "ig_00", for example. */
function hidPathOf({ productId }: DeviceVariant, portNumber: number, interfaceName: string): string {
  const [vid, pid] = [VENDOR_ID, productId].map((id) => id.toString(16).padStart(4, '0'));
  // The numbers before and after the instance are the same for all controllers.
  const location = `8&${instanceAt(portNumber)}&0&0000`;
  return `\\\\?\\hid#vid_${vid}&pid_${pid}&${interfaceName}#${location}#{${HID_INTERFACE_CLASS}}`;
}

/** The HID interface that the program opens if the controller's family names no other one. */
const DEFAULT_INTERFACE: HidInterface = { usagePage: 0xfff0, interface: 1 };

/**
 * Returns the HID interface that the program opens. If the native library configures the controller, settings don't go
 * through this interface.
 */
const programInterfaceOf = ({ model }: DeviceVariant): HidInterface =>
  models[model]?.programInterface ?? DEFAULT_INTERFACE;

/** Returns the path of the HID interface that the program opens. Windows calls its first collection "col01". */
export function programInterfacePath(variant: DeviceVariant, portNumber: number): string {
  const { interface: interfaceNumber } = programInterfaceOf(variant);
  return hidPathOf(variant, portNumber, `mi_0${interfaceNumber}&col01`);
}

/** The HID interfaces that the system lists for a controller: one for games, and one for the program. */
export function hidInterfaces(variant: DeviceVariant, portNumber: number, firmware: Firmware): Device[] {
  const { model, productId } = variant;
  const common = {
    vendorId: VENDOR_ID,
    productId,
    serialNumber: '',
    manufacturer: 'Velkora',
    product: model,
    // USB devices report version 1.2.3 as the release number 0x123.
    release: parseInt(firmware.controller.replaceAll('.', ''), 16),
  };
  const gamePath = hidPathOf(variant, portNumber, 'ig_00');
  const gameInterface = { ...common, ...GAMEPAD, path: gamePath, interface: 0 };
  const programPath = programInterfacePath(variant, portNumber);
  const programInterface = { ...common, ...programInterfaceOf(variant), path: programPath, usage: 1 };
  const usesNativeLibrary = models[model]?.createNativeMemory !== undefined;
  if (!usesNativeLibrary) return [gameInterface, programInterface];
  // These controllers have a second collection, which the program must not open. It comes first, so that a program that
  // opens the first one fails.
  const secondPath = programPath.replace('col01', 'col02');
  return [gameInterface, { ...programInterface, path: secondPath, usage: 2 }, programInterface];
}
