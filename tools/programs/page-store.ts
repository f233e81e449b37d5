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
 * Returns the devices in the page's replica, after all earlier changes have arrived there. The devices aren't requested
 * from the main side, which would take that for a reload of the page, and end what the player had begun.
 */
export const shownDevices = (page: Page): Promise<DeviceRecord[]> =>
  page.evaluate(async () => {
    const { store } = window;
    await store.settled();
    return store.state.AppModel.Devices;
  });
