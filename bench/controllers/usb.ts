/// <reference types="w3c-web-usb" />
import type { WebUSB } from 'usb';
import type { UsbDescription } from './identity.ts';
import { usbDevices, usbEvents } from './ports.ts';

type UsbDevice = Awaited<ReturnType<WebUSB['getDevices']>>[number];

/** The program only reads what devices tell of themselves; controllers have no serial number. */
const deviceOf = (description: UsbDescription): UsbDevice =>
  ({ ...description, manufacturerName: 'Velkora', serialNumber: null }) as unknown as UsbDevice;

class ConnectionEvent extends Event {
  constructor(
    type: string,
    readonly device: UsbDevice,
  ) {
    super(type);
  }
}

const target = new EventTarget();
for (const type of ['connect', 'disconnect'])
  usbEvents.on(type, (description: UsbDescription) =>
    target.dispatchEvent(new ConnectionEvent(type, deviceOf(description))),
  );

export const usb: Pick<WebUSB, 'getDevices' | 'addEventListener' | 'removeEventListener'> = {
  getDevices: async () => usbDevices().map(deviceOf),
  addEventListener: target.addEventListener.bind(target) as WebUSB['addEventListener'],
  removeEventListener: target.removeEventListener.bind(target) as WebUSB['removeEventListener'],
};
