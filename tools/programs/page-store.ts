import type { Page } from 'playwright-core';
import type { DeviceRecord } from '#common/records/device.ts';
import type { store } from '#ui/core/store/store.ts';

declare global {
  interface Window {
    /** The page leaves it to the developer tools. */
    readonly store: typeof store;
  }
}

/**
 * What the page knows of the controllers, once it has heard of all that was done before. The main side isn't asked for
 * the state itself: that is how it learns of a page that was loaded anew, and ends what was begun there.
 */
export const shownDevices = (page: Page): Promise<DeviceRecord[]> =>
  page.evaluate(async () => {
    const { store } = window;
    await store.settled();
    return store.state.AppModel.Devices;
  });
