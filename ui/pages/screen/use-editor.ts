import { computed, onScopeDispose, ref, shallowRef } from 'vue';
import { i18n, t } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { EventBus } from '#ui/core/messages/buses.ts';
import { isWallpaperChanging, screenSize, setWallpaper } from '#ui/core/sections/wallpaper.ts';
import { bridge } from '#ui/core/platform.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';
import { centred, paint, type Crop, type Picture } from './crop.ts';
import { loadPicture, openPicture } from './open-picture.ts';
import { addRecent } from './recent-pictures.ts';

/** A picture on its way to the controller's screen. One that is given goes there at once. */
export function useEditor(given?: string) {
  const picture = shallowRef<Picture>();
  const crop = ref<Crop>({ zoom: 0, x: 0, y: 0 });
  const isLoading = ref(false);
  const error = ref('');
  const isBusy = computed(() => isLoading.value || isWallpaperChanging.value);
  /** What the player has chosen or cropped is kept among the recent ones; presets and those themselves are not. */
  let isOwn = !given;
  let isClosed = false;
  onScopeDispose(() => (isClosed = true));

  function show(loaded: Picture): void {
    picture.value = loaded;
    crop.value = centred(loaded);
  }

  function refuse(reason: unknown): void {
    log.warn('Failed to load wallpaper image', reason);
    error.value = t('WallpaperInvalidImage');
    EventBus.emit('ShowMsg', error.value);
  }

  /** False when it is no picture: the one before stays. */
  async function open(loading: Promise<Picture>, isFile: boolean): Promise<boolean> {
    isLoading.value = true;
    error.value = '';
    try {
      show(await loading);
      isOwn = isFile;
      return true;
    } catch (reason) {
      refuse(reason);
      return false;
    } finally {
      isLoading.value = false;
    }
  }

  let isChoosing = false;
  async function choose(): Promise<void> {
    // The system takes its time to show its dialog, and would show a second one.
    if (isChoosing) return;
    isChoosing = true;
    const file = await bridge.ask('PictureFileRequest').catch(refuse);
    isChoosing = false;
    if (file && !isClosed) await open(openPicture(file), true);
  }

  async function send(src: string | null): Promise<boolean> {
    error.value = '';
    const { success, messageKey, error: reason } = await setWallpaper(src);
    if (!success) error.value = i18n.translate(messageKey) + (reason ? ` (${reason})` : '');
    return success;
  }

  async function upload(): Promise<void> {
    const canvas = Object.assign(document.createElement('canvas'), screenSize);
    paint(canvas, picture.value!, crop.value);
    const [src, isToKeep] = [canvas.toDataURL('image/png'), isOwn];
    if ((await send(src)) && isToKeep) addRecent(src);
  }

  async function sendGiven(src: string): Promise<void> {
    if ((await open(loadPicture(src), false)) && !isClosed) await upload();
  }

  async function showLast(): Promise<void> {
    const { wallpaper } = getDeviceConfig();
    const last = wallpaper && (await loadPicture(wallpaper).catch(() => undefined));
    // By now the player may have chosen another one.
    if (last && !picture.value) show(last);
  }

  void (given ? sendGiven(given) : showLast());

  return {
    picture,
    crop,
    isLoading,
    isBusy,
    error,
    upload,
    choose,
    async reset(): Promise<void> {
      if (await send(null)) picture.value = undefined;
    },
  };
}
