import { computed, onScopeDispose, ref, shallowRef } from 'vue';
import { i18n, t } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { EventBus } from '#ui/core/messages/buses.ts';
import { isWallpaperChanging, screenSize, setWallpaper } from '#ui/core/sections/wallpaper.ts';
import { bridge } from '#ui/core/platform.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';
import { centredCrop, paintCrop, type Crop, type Picture } from './crop.ts';
import { decodePicture, loadPicture } from './open-picture.ts';
import { addRecent } from './recent-pictures.ts';

/** For the wallpaper editor. `readyPicture` is the address of a picture that is uploaded at once. */
export function useEditor(readyPicture?: string) {
  const picture = shallowRef<Picture>();
  const crop = ref<Crop>({ zoom: 0, x: 0, y: 0 });
  const isLoading = ref(false);
  const error = ref('');
  const isBusy = computed(() => isLoading.value || isWallpaperChanging.value);
  /** False for presets and recent pictures. New pictures become recent ones after their upload. */
  let isNewPicture = !readyPicture;
  let isClosed = false;
  onScopeDispose(() => (isClosed = true));

  function show(loadedPicture: Picture): void {
    picture.value = loadedPicture;
    crop.value = centredCrop(loadedPicture);
  }

  function showLoadError(reason: unknown): void {
    log.warn('Failed to load wallpaper image', reason);
    error.value = t('WallpaperInvalidImage');
    EventBus.emit('ShowMsg', error.value);
  }

  /**
   * Shows a picture as soon as it is loaded. Until then, `isLoading` disables all buttons. Resolves to false if the
   * loading fails.
   */
  async function showWhenLoaded(loadingPicture: Promise<Picture>): Promise<boolean> {
    isLoading.value = true;
    error.value = '';
    try {
      show(await loadingPicture);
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
    // The system's dialog takes a while to appear. Another press in the meantime would open a second one.
    if (isChoosingFile) return;
    isChoosingFile = true;
    const file = await bridge.ask('PictureFileRequest').catch(showLoadError);
    isChoosingFile = false;
    if (!file || isClosed) return;
    const isShown = await showWhenLoaded(decodePicture(file));
    if (isShown) isNewPicture = true;
  }

  /** Shows a picture on the controller's screen, or for null the original one. Resolves to false on failure. */
  async function sendToController(src: string | null): Promise<boolean> {
    error.value = '';
    const { success, messageKey, error: reason } = await setWallpaper(src);
    if (!success) error.value = i18n.translate(messageKey) + (reason ? ` (${reason})` : '');
    return success;
  }

  async function upload(): Promise<void> {
    const canvas = Object.assign(document.createElement('canvas'), screenSize);
    paintCrop(canvas, picture.value!, crop.value);
    const src = canvas.toDataURL('image/png');
    // This must be read now, as another picture can be shown before the upload has finished.
    const wasNewPicture = isNewPicture;
    const hasSucceeded = await sendToController(src);
    if (hasSucceeded && wasNewPicture) addRecent(src);
  }

  async function uploadAtOnce(src: string): Promise<void> {
    const isShown = await showWhenLoaded(loadPicture(src));
    if (isShown && !isClosed) await upload();
  }

  async function showCurrentWallpaper(): Promise<void> {
    const { wallpaper } = getDeviceConfig();
    if (!wallpaper) return;
    const currentPicture = await loadPicture(wallpaper).catch(() => undefined);
    const hasChosenAnother = picture.value !== undefined;
    if (currentPicture && !hasChosenAnother) show(currentPicture);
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
      const hasSucceeded = await sendToController(null);
      if (hasSucceeded) picture.value = undefined;
    },
  };
}
