/// <reference types="w3c-web-usb" />
import { usb } from 'usb';

type UsbDevice = Awaited<ReturnType<typeof usb.getDevices>>[number];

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

export const listUsbDevices = async (): Promise<UsbDeviceInfo[]> => (await usb.getDevices()).map(describe);

/** Returns a function that ends the watch. */
export function watchUsb({ arrived, left }: UsbWatcher): () => void {
  const onConnect = (event: USBConnectionEvent): void => arrived(describe(event.device as UsbDevice));
  const onDisconnect = (event: USBConnectionEvent): void => left(describe(event.device as UsbDevice));
  usb.addEventListener('connect', onConnect);
  usb.addEventListener('disconnect', onDisconnect);
  return () => {
    usb.removeEventListener('connect', onConnect);
    usb.removeEventListener('disconnect', onDisconnect);
  };
}
