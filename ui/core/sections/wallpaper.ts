import { computed, effectScope, shallowRef, watch } from 'vue';
import type { WallpaperResult } from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { EventBus } from '../messages/buses.ts';
import { onNotice, rendererIpc } from '../messages/renderer-ipc.ts';
import { store } from '../store/store.ts';

/** The size of a controller's screen, in pixels. */
export const screenSize = { width: 160, height: 80 };

/** The picture on a controller's screen: the player's wallpaper, or else that of an edition such as "P6S/White". */
export const screenPicture = (edition: string, device?: Partial<DeviceRecord>): string =>
  device?.wallpaper || `static/devices/${edition}/Screen.svg`;

const pendingChanges = shallowRef(0);
export const isWallpaperChanging = computed(() => pendingChanges.value > 0);

const failure = (messageKey: string): WallpaperResult => ({
  success: false,
  messageKey,
  error: null,
  savedPath: null,
});

/** Waits for the result of a wallpaper change. If the controller disconnects before, the change has failed. */
const nextResult = (deviceId: string): Promise<WallpaperResult> =>
  new Promise((resolve) => {
    // The scope ends both listeners together. `true` detaches it from the page, which may close earlier.
    const listeners = effectScope(true);
    const finish = (result: WallpaperResult): void => {
      listeners.stop();
      resolve(result);
    };
    const isConnected = (): boolean => !!findDevice(store.state.AppModel, deviceId);
    listeners.run(() => {
      onNotice('WallpaperUploadResult', (notice) => {
        if (notice.deviceId === deviceId) finish(notice.payload);
      });
      // With "sync", even a controller that reconnects at once can't be missed.
      watch(isConnected, () => finish(failure('PleaseReconnectDevice')), { flush: 'sync' });
    });
  });

/** Requests a wallpaper, or for null the original one. Must never reject, as the next change waits for this one. */
async function requestChange(deviceId: string, pictureUrl: string | null): Promise<WallpaperResult> {
  if (!findDevice(store.state.AppModel, deviceId)) return failure('PleaseReconnectDevice');
  // The listener is added before the request is sent, so that the result can't be missed.
  const result = nextResult(deviceId);
  // In spite of its name, `pickAImage` opens no dialog: it sends this picture to the screen.
  if (pictureUrl) rendererIpc.sendCommonReq('pickAImage', deviceId, { imageData: pictureUrl, ...screenSize });
  else rendererIpc.sendCommonReq('resetScreenWallpaper', deviceId);
  return result;
}

let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Shows a picture on the current controller's screen: a data URL, or null for the original picture. Tells the player
 * the result.
 */
export async function setWallpaper(pictureUrl: string | null): Promise<WallpaperResult> {
  const deviceId = store.getters.getCurrentDevice?.deviceId ?? '';
  pendingChanges.value++;
  // Only one change runs at a time, as results don't say which change they belong to. `requestChange` never rejects.
  const change = lastChange.then(() => requestChange(deviceId, pictureUrl));
  lastChange = change;
  const result = await change;
  pendingChanges.value--;
  EventBus.emit('ShowMsg', i18n.translate(result.messageKey));
  return result;
}
