import { shallowRef, watch } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { store } from '#ui/core/store/store.ts';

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

type DeviceIdentity = Pick<DeviceRecord, 'deviceId' | 'productType'>;

/** Tells devices apart, also a controller from one of another model that had the same `deviceId` before. */
const identityOf = ({ deviceId, productType }: DeviceIdentity): string => `${productType} ${deviceId}`;

export function isOfInterruptedPage(device: DeviceIdentity): boolean {
  return !!interruptedPage.value && identityOf(device) === identityOf(interruptedPage.value);
}

/** When each device has disconnected, in ms, by its identity. Lacks those that did so before a page was last opened. */
const disconnectionTimes = new Map<string, number>();

/** Call when a page opens: either the interrupted one, or another one in its place. */
export function forgetInterruption(): void {
  interruptedPage.value = undefined;
  disconnectionTimes.clear();
}

/** Notes when devices disconnect, for `isBackBeforeInterruptedPage`. Call once. */
export function followDisconnections(): void {
  watch(
    () => store.getters.getDevices.map(identityOf),
    (connected, previouslyConnected) => {
      const disconnected = previouslyConnected.filter((identity) => !connected.includes(identity));
      for (const identity of disconnected) disconnectionTimes.set(identity, performance.now());
    },
  );
}

/**
 * True if the controller of the interrupted page is still missing, and this other device is back after a short
 * disconnection. That happens after the computer has slept, but not when the player replaces one controller by another.
 */
export function isBackBeforeInterruptedPage(device: DeviceRecord): boolean {
  const timeSinceDisconnection =
    performance.now() - (disconnectionTimes.get(identityOf(device)) ?? -Infinity);
  return !!interruptedPage.value && timeSinceDisconnection < RECONNECT_TIMEOUT;
}
