import { onMounted, watch } from 'vue';
import { useRoute } from 'vue-router';
import { focusFirstEl, showAndFocus } from '#ui/core/input/focus.ts';
import { forgetLastPlace, isFocusLost, restoreLostFocus } from '#ui/core/input/lost-focus.ts';
import { isBehindDialog } from '#ui/core/layers/open-dialogs.ts';

/** For the frame around the pages: focuses each new page, unless an element outside the pages has the focus. */
export function focusNewPages(): void {
  const route = useRoute();
  onMounted(restoreLostFocus);
  watch(
    () => route.path,
    (path, previousPath) => {
      // When the player returns from a section to the overview, the section's tile gets the focus.
      const section = previousPath.replace(path, '');
      const sectionTile = document.querySelector<HTMLElement>(`main [data-page="${section}"]`);
      if (!isFocusLost()) return;
      // When the open dialog closes, the focus goes to the new page.
      if (isBehindDialog(document.querySelector('main'))) forgetLastPlace();
      if (sectionTile) showAndFocus(sectionTile);
      else focusFirstEl(document.querySelector('main'));
    },
    { flush: 'post' },
  );
}
