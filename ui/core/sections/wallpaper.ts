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

/** The address of the picture on a controller's screen: the player's wallpaper, or else that of its edition. */
export const screenPicture = (folder: string, device?: Partial<DeviceRecord>): string =>
  device?.wallpaper || `static/devices/${folder}/Screen.svg`;

const pendingChanges = shallowRef(0);
export const isWallpaperChanging = computed(() => pendingChanges.value > 0);

const failure = (messageKey: string): WallpaperResult => ({
  success: false,
  messageKey,
  error: null,
  savedPath: null,
});

/** Waits for the controller's next result. A controller that disconnects sends none, which counts as a failure. */
const nextResult = (deviceId: string): Promise<WallpaperResult> =>
  new Promise((resolve) => {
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
      watch(isConnected, () => finish(failure('PleaseReconnectDevice')), { flush: 'sync' });
    });
  });

/** Asks a controller to show a picture, or its original one for null. */
async function requestChange(deviceId: string, picture: string | null): Promise<WallpaperResult> {
  if (!findDevice(store.state.AppModel, deviceId)) return failure('PleaseReconnectDevice');
  const result = nextResult(deviceId);
  if (picture) rendererIpc.sendCommonReq('pickAImage', deviceId, { imageData: picture, ...screenSize });
  else rendererIpc.sendCommonReq('resetScreenWallpaper', deviceId);
  return result;
}

/** The change that was requested last. Results don't say which change they belong to, so only one runs at a time. */
let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Puts a picture on the current controller's screen, or restores its original one for null. Shows the player a message
 * with the result.
 */
export async function setWallpaper(picture: string | null): Promise<WallpaperResult> {
  const deviceId = store.getters.getCurrentDevice?.deviceId ?? '';
  pendingChanges.value++;
  const change = lastChange.then(() => requestChange(deviceId, picture));
  lastChange = change;
  const result = await change;
  pendingChanges.value--;
  EventBus.emit('ShowMsg', i18n.translate(result.messageKey));
  return result;
}
