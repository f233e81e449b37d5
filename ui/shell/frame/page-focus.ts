import { onMounted, watch } from 'vue';
import { useRoute } from 'vue-router';
import { focusFirstEl, showAndFocus } from '#ui/core/input/focus.ts';
import { isFocusLost, restoreLostFocus } from '#ui/core/input/lost-focus.ts';

/** For the frame: a new page gets the focus, unless a bar or a dialog has it. */
export function handFocusToPages(): void {
  const route = useRoute();
  onMounted(restoreLostFocus);
  watch(
    () => route.path,
    (path, earlier) => {
      // Back from a section, the tile that leads there has the focus again.
      const tile = document.querySelector<HTMLElement>(`main [data-page="${earlier.replace(path, '')}"]`);
      if (!isFocusLost()) return;
      if (tile) showAndFocus(tile);
      else focusFirstEl(document.querySelector('main'));
    },
    { flush: 'post' },
  );
}
