/// <reference types="w3c-web-usb" />
import type { WebUSB } from 'usb';

type UsbDevice = Awaited<ReturnType<WebUSB['getDevices']>>[number];

/** What hot-plug needs to know of a USB device. */
export interface UsbDeviceInfo {
  vendorId: number;
  productId: number;
  deviceAddress: number;
  deviceName: string;
  manufacturer: string;
  serialNumber: string;
}

interface UsbWatcher {
  arrived(device: UsbDeviceInfo): void;
  left(device: UsbDeviceInfo): void;
}

const describe = (device: UsbDevice): UsbDeviceInfo => ({
  vendorId: device.vendorId,
  productId: device.productId,
  deviceAddress: device.address,
  deviceName: device.productName ?? '',
  manufacturer: device.manufacturerName ?? '',
  serialNumber: device.serialNumber ?? '',
});

/** Only when it is needed: without its binary, the rest of the program still works. */
const loadUsb = async () => (await import('usb')).usb;

export const listUsbDevices = async (): Promise<UsbDeviceInfo[]> =>
  (await (await loadUsb()).getDevices()).map(describe);

/** Until the signal ends it. */
export async function watchUsb({ arrived, left }: UsbWatcher, signal: AbortSignal): Promise<void> {
  const onConnect = (event: USBConnectionEvent): void => arrived(describe(event.device as UsbDevice));
  const onDisconnect = (event: USBConnectionEvent): void => left(describe(event.device as UsbDevice));
  const usb = await loadUsb();
  if (signal.aborted) return;
  usb.addEventListener('connect', onConnect);
  usb.addEventListener('disconnect', onDisconnect);
  signal.addEventListener('abort', () => {
    usb.removeEventListener('connect', onConnect);
    usb.removeEventListener('disconnect', onDisconnect);
  });
}
