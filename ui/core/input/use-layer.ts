import { getCurrentInstance, nextTick, watch, type Ref } from 'vue';
import { viewsOfLayers } from '../layers/open-dialogs.ts';
import { focusFirstEl } from './focus.ts';
import { restoreLostFocus } from './lost-focus.ts';

/**
 * For dialogs: while the layer's element exists, the focus stays in it, and its view gets all key presses. The element
 * must have the class "modal-container".
 */
export function useLayer(layer: Readonly<Ref<HTMLElement | null>>): void {
  const view = getCurrentInstance()!;
  watch(layer, (element, _, onCleanup) => {
    if (!element) return;
    viewsOfLayers.set(element, view);
    // This cleanup also runs when the view is unmounted while its layer is open.
    onCleanup(() => {
      viewsOfLayers.delete(element);
      void nextTick(restoreLostFocus);
    });
    focusFirstEl(element);
  });
}
