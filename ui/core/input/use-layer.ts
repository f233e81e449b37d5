import { getCurrentInstance, nextTick, watch, type Ref } from 'vue';
import { viewsOfLayers } from '../layers/open-dialogs.ts';
import { focusFirstEl } from './focus.ts';
import { restoreLostFocus } from './lost-focus.ts';

/**
 * For dialogs and other views that cover all others: while the layer's element exists, it gets the focus and the keys.
 */
export function useLayer(layer: Readonly<Ref<HTMLElement | null>>): void {
  const view = getCurrentInstance()!;
  watch(layer, (element, _, onCleanup) => {
    if (!element) return;
    viewsOfLayers.set(element, view);
    // Runs when the layer closes, and also when the view is unmounted while its layer is open.
    onCleanup(() => {
      viewsOfLayers.delete(element);
      void nextTick(restoreLostFocus);
    });
    focusFirstEl(element);
  });
}
