import { onScopeDispose, shallowRef, watch } from 'vue';
import type { Rgb } from '#common/records/reports.ts';
import { store } from '#ui/core/store/store.ts';
import { isSame } from '#ui/core/utils/plain-records.ts';

/** By the names that a controller gives its lights. */
type LightColours = Readonly<Record<string, Rgb>>;

const shown = shallowRef<{ deviceId: string; colours: LightColours }>();
/** By then the controller has saved them, and tells of them itself. In ms. */
const REPORTED = 700;

/** For a view that sets colours: all pictures of the current device show them at once. */
export function showSetColours(colours: () => LightColours | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  let own: typeof shown.value;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = (): void => {
    clearTimeout(timer);
    if (shown.value === own) shown.value = undefined;
  };
  watch(colours, (set, before) => {
    if (isSame(set, before)) return;
    end();
    if (!set) return;
    shown.value = own = { deviceId, colours: set };
    timer = setTimeout(end, REPORTED);
  });
  onScopeDispose(end);
}

export const setColoursOf = (deviceId?: string): LightColours | undefined =>
  shown.value?.deviceId === deviceId ? shown.value?.colours : undefined;
