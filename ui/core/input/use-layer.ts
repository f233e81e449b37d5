import { getCurrentInstance, nextTick, watch, type Ref } from 'vue';
import { layerViews } from '../layers/open-dialogs.ts';
import { focusFirstEl } from './focus.ts';
import { restoreLostFocus } from './lost-focus.ts';

/** For a view that lies over all others while its element is there: it has the focus and the keys. */
export function useLayer(layer: Readonly<Ref<HTMLElement | null>>): void {
  const view = getCurrentInstance()!;
  watch(layer, (opened, _, onCleanup) => {
    if (!opened) return;
    layerViews.set(opened, view);
    // Also when the view goes while its layer is open.
    onCleanup(() => {
      layerViews.delete(opened);
      void nextTick(restoreLostFocus);
    });
    focusFirstEl(opened);
  });
}
