import { onScopeDispose, shallowRef, watch } from 'vue';
import type { Rgb } from '#common/records/reports.ts';
import { store } from '#ui/core/store/store.ts';
import { isSame } from '#ui/core/utils/plain-records.ts';

/** By the names of the lights in the controller's reports. */
type LightColours = Readonly<Record<string, Rgb>>;

const preview = shallowRef<{ deviceId: string; colours: LightColours }>();
/** After this time, the controller has saved new colours and reports them itself, in ms. */
const PREVIEW_TIME = 700;

/**
 * For a view in which the player sets colours: all pictures of the current device show a new colour at once, until the
 * controller reports it.
 */
export function previewColours(colours: () => LightColours | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  let ownPreview: typeof preview.value;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const endPreview = (): void => {
    clearTimeout(timer);
    if (preview.value === ownPreview) preview.value = undefined;
  };
  watch(colours, (newColours, oldColours) => {
    if (isSame(newColours, oldColours)) return;
    endPreview();
    if (!newColours) return;
    preview.value = ownPreview = { deviceId, colours: newColours };
    timer = setTimeout(endPreview, PREVIEW_TIME);
  });
  onScopeDispose(endPreview);
}

/** The colours that are being set on a device. Undefined if it shows those that it reports. */
export const previewOf = (deviceId?: string): LightColours | undefined =>
  preview.value?.deviceId === deviceId ? preview.value?.colours : undefined;
