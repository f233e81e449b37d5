import type { Page } from 'playwright-core';
import type { DeviceRecord } from '#common/records/device.ts';
import type { store } from '#ui/core/store/store.ts';

declare global {
  interface Window {
    /** The page's store, which the page also offers to the developer tools. */
    readonly store: typeof store;
  }
}

/**
 * Returns the devices in the page's replica, after that has received all earlier changes. It doesn't request the state
 * from the main side: only a page that was just loaded does so, and the main side then ends what the old page had
 * begun.
 */
export const shownDevices = (page: Page): Promise<DeviceRecord[]> =>
  page.evaluate(async () => {
    const { store } = window;
    await store.settled();
    return store.state.AppModel.Devices;
  });
