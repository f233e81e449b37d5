import { computed, effectScope, shallowRef, watch } from 'vue';
import type { WallpaperResult } from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { EventBus } from '../messages/buses.ts';
import { onNotice, rendererIpc } from '../messages/renderer-ipc.ts';
import { store } from '../store/store.ts';

/** Of the controller's screen. */
export const screenSize = { width: 160, height: 80 };

/** What a controller's screen shows: what the player has put there, or else the picture of its edition. */
export const screenPicture = (folder: string, device?: Partial<DeviceRecord>): string =>
  device?.wallpaper || `static/devices/${folder}/Screen.svg`;

const waiting = shallowRef(0);
export const isWallpaperChanging = computed(() => waiting.value > 0);

const failure = (messageKey: string): WallpaperResult => ({
  success: false,
  messageKey,
  error: null,
  savedPath: null,
});

/** That of a controller that goes never comes. */
const answerOf = (deviceId: string): Promise<WallpaperResult> =>
  new Promise((resolve) => {
    const scope = effectScope(true);
    const finish = (result: WallpaperResult): void => {
      scope.stop();
      resolve(result);
    };
    scope.run(() => {
      onNotice('WallpaperUploadResult', (news) => void (news.deviceId === deviceId && finish(news.payload)));
      const isThere = (): boolean => !!findDevice(store.state.AppModel, deviceId);
      watch(isThere, () => finish(failure('PleaseReconnectDevice')), { flush: 'sync' });
    });
  });

async function ask(deviceId: string, picture: string | null): Promise<WallpaperResult> {
  if (!findDevice(store.state.AppModel, deviceId)) return failure('PleaseReconnectDevice');
  const answer = answerOf(deviceId);
  if (picture) rendererIpc.sendCommonReq('pickAImage', deviceId, { imageData: picture, ...screenSize });
  else rendererIpc.sendCommonReq('resetScreenWallpaper', deviceId);
  return answer;
}

/** The controller's answers do not say what they are about, so it is asked for one thing at a time. */
let before: Promise<unknown> = Promise.resolve();

/** Puts a picture on the current controller's screen, or with null its own one, and tells how that went. */
export async function setWallpaper(picture: string | null): Promise<WallpaperResult> {
  const deviceId = store.getters.getCurrentDevice?.deviceId ?? '';
  waiting.value++;
  const answer = before.then(() => ask(deviceId, picture));
  before = answer;
  const result = await answer;
  waiting.value--;
  EventBus.emit('ShowMsg', i18n.translate(result.messageKey));
  return result;
}
