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

/**
 * The state of the wallpaper editor: the picture, how it is cropped, and its upload to the controller. With the address
 * of a ready picture, that is uploaded at once.
 */
export function useEditor(readyPicture?: string) {
  const picture = shallowRef<Picture>();
  const crop = ref<Crop>({ zoom: 0, x: 0, y: 0 });
  const isLoading = ref(false);
  const error = ref('');
  const isBusy = computed(() => isLoading.value || isWallpaperChanging.value);
  /** What the player has opened or cropped here is added to the recent pictures, unlike presets and recent pictures. */
  let isOwnPicture = !readyPicture;
  let isClosed = false;
  onScopeDispose(() => (isClosed = true));

  function show(loadedPicture: Picture): void {
    picture.value = loadedPicture;
    crop.value = centred(loadedPicture);
  }

  function showLoadError(reason: unknown): void {
    log.warn('Failed to load wallpaper image', reason);
    error.value = t('WallpaperInvalidImage');
    EventBus.emit('ShowMsg', error.value);
  }

  /** Shows a picture once it is loaded. Resolves to false if that fails: the previous picture then stays. */
  async function open(loading: Promise<Picture>, isFile: boolean): Promise<boolean> {
    isLoading.value = true;
    error.value = '';
    try {
      show(await loading);
      isOwnPicture = isFile;
      return true;
    } catch (reason) {
      showLoadError(reason);
      return false;
    } finally {
      isLoading.value = false;
    }
  }

  let isChoosingFile = false;
  async function chooseFile(): Promise<void> {
    // The system's file dialog takes a while to appear. Another press in the meantime would open a second one.
    if (isChoosingFile) return;
    isChoosingFile = true;
    const file = await bridge.ask('PictureFileRequest').catch(showLoadError);
    isChoosingFile = false;
    if (file && !isClosed) await open(openPicture(file), true);
  }

  /** Null restores the controller's default picture. Resolves to false if the controller didn't take it. */
  async function send(src: string | null): Promise<boolean> {
    error.value = '';
    const { success, messageKey, error: reason } = await setWallpaper(src);
    if (!success) error.value = i18n.translate(messageKey) + (reason ? ` (${reason})` : '');
    return success;
  }

  async function upload(): Promise<void> {
    const canvas = Object.assign(document.createElement('canvas'), screenSize);
    paint(canvas, picture.value!, crop.value);
    const src = canvas.toDataURL('image/png');
    // The player may choose another picture during the upload.
    const isToKeep = isOwnPicture;
    if ((await send(src)) && isToKeep) addRecent(src);
  }

  async function uploadAtOnce(src: string): Promise<void> {
    if ((await open(loadPicture(src), false)) && !isClosed) await upload();
  }

  async function showCurrentWallpaper(): Promise<void> {
    const { wallpaper } = getDeviceConfig();
    const currentPicture = wallpaper && (await loadPicture(wallpaper).catch(() => undefined));
    // While it was loading, the player may have chosen another picture.
    if (currentPicture && !picture.value) show(currentPicture);
  }

  void (readyPicture ? uploadAtOnce(readyPicture) : showCurrentWallpaper());

  return {
    picture,
    crop,
    isLoading,
    isBusy,
    error,
    upload,
    chooseFile,
    async reset(): Promise<void> {
      if (await send(null)) picture.value = undefined;
    },
  };
}
