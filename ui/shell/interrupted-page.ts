import { shallowRef } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';

/** How long the program waits for the controller, in ms. The computer may sleep, or the controller may restart. */
const RECONNECT_TIMEOUT = 10_000;

interface InterruptedPage {
  deviceId: string;
  productType: string;
  path: string;
}

/**
 * The page that was open when its controller disconnected. It opens again if the controller reconnects soon, such as
 * after the computer has slept.
 */
export const interruptedPage = shallowRef<InterruptedPage>();
let forgetTimer: ReturnType<typeof setTimeout> | undefined;

export function rememberInterruptedPage(page: InterruptedPage): void {
  clearTimeout(forgetTimer);
  interruptedPage.value = page;
  forgetTimer = setTimeout(() => (interruptedPage.value = undefined), RECONNECT_TIMEOUT);
}

export function isOfInterruptedPage(device: Pick<DeviceRecord, 'deviceId' | 'productType'>): boolean {
  const page = interruptedPage.value;
  return device.deviceId === page?.deviceId && device.productType === page.productType;
}
