import { computed, effectScope, shallowReadonly, shallowRef, watch } from 'vue';
import type { WallpaperResult } from '#common/messages.ts';
import { findDevice } from '#common/store/devices.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { EventBus } from '../messages/buses.ts';
import { onNotice, rendererIpc } from '../messages/renderer-ipc.ts';
import { bridge } from '../platform.ts';
import { store } from '../store/store.ts';

/** Of the controller's screen. */
export const screenSize = { width: 160, height: 80 };

const shown = shallowRef<string | null>();
/**
 * What the player has put on the controller's screen, as the address of its data. Null while that shows its own
 * picture, and undefined until the last one is known.
 */
export const wallpaper = shallowReadonly(shown);

/** What the screen of an edition shows, given by its asset folder. */
export const screenPicture = (folder: string): string => shown.value || `static/devices/${folder}/Screen.svg`;

let last: Promise<string | null> | undefined;
/** Never in place of one that was put there meanwhile. */
export async function loadWallpaper(): Promise<void> {
  last ??= bridge.ask('LastWallpaperRequest');
  const picture = await last;
  if (shown.value === undefined) shown.value = picture;
}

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
  if (result.success) shown.value = picture;
  EventBus.emit('ShowMsg', i18n.translate(result.messageKey));
  return result;
}
