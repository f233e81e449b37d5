import { onScopeDispose, shallowRef, watch } from 'vue';
import type { Rgb } from '#common/records/reports.ts';
import { store } from '#ui/core/store/store.ts';
import { isSame } from '#ui/core/utils/plain-objects.ts';

/** The colours of light zones, by the zones' names in the controller's reports. */
type ZoneColours = Readonly<Record<string, Rgb>>;

/** Colours that the player has just set, and that the controller doesn't report yet. */
const preview = shallowRef<{ deviceId: string; colours: ZoneColours }>();
/** After this time, in ms, the controller has saved new colours, and reports them itself. */
const TIME_UNTIL_REPORTED = 700;

/** For views: all pictures of the current device show new colours immediately, before the device reports them. */
export function previewColours(colours: () => ZoneColours | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  let ownPreview: typeof preview.value;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Ends the preview of this view. If another view has replaced it by a newer preview, the newer one stays. */
  const endPreview = (): void => {
    clearTimeout(timer);
    if (preview.value === ownPreview) preview.value = undefined;
  };
  watch(colours, (newColours, oldColours) => {
    // Nothing has changed if `colours` returns a new object with the same colours.
    if (isSame(newColours, oldColours)) return;
    endPreview();
    if (!newColours) return;
    ownPreview = { deviceId, colours: newColours };
    preview.value = ownPreview;
    timer = setTimeout(endPreview, TIME_UNTIL_REPORTED);
  });
  onScopeDispose(endPreview);
}

/** The colours that the player has just set for a device. Undefined when the device reports them itself. */
export const previewedColours = (deviceId?: string): ZoneColours | undefined =>
  preview.value?.deviceId === deviceId ? preview.value?.colours : undefined;
