import { shallowRef } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';

/** How long a controller may need to reconnect after the computer has slept, or after its own restart, in ms. */
const RECONNECT_TIMEOUT = 10_000;

interface InterruptedPage {
  deviceId: string;
  productType: string;
  /** The page's route. */
  path: string;
}

/** The page that was closed because its controller disconnected. Undefined once the controller can't be back soon. */
export const interruptedPage = shallowRef<InterruptedPage>();
let forgetTimer: ReturnType<typeof setTimeout> | undefined;

export function rememberInterruptedPage(page: InterruptedPage): void {
  clearTimeout(forgetTimer);
  interruptedPage.value = page;
  forgetTimer = setTimeout(() => (interruptedPage.value = undefined), RECONNECT_TIMEOUT);
}

/** Whether the interrupted page belongs to this controller. */
export const isOfInterruptedPage = ({
  deviceId,
  productType,
}: Pick<DeviceRecord, 'deviceId' | 'productType'>): boolean =>
  deviceId === interruptedPage.value?.deviceId && productType === interruptedPage.value.productType;
