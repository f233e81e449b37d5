import { onMounted, watch } from 'vue';
import { useRoute } from 'vue-router';
import { focusFirstEl, showAndFocus } from '#ui/core/input/focus.ts';
import { forgetLastPlace, isFocusLost, restoreLostFocus } from '#ui/core/input/lost-focus.ts';
import { isBehindDialog } from '#ui/core/layers/open-dialogs.ts';

/** Focuses a page that has just opened, unless an element still has the focus. */
function focusPage(path: string, previousPath: string): void {
  if (!isFocusLost()) return;
  const page = document.querySelector('main');
  if (isBehindDialog(page)) {
    // The dialog keeps the focus. When it closes, the focus must not return to a place on the previous page.
    forgetLastPlace();
    return;
  }
  // When the player returns from "/V6/profileInfo/sticks" to the overview, "/V6/profileInfo", the tile "/sticks" gets
  // the focus.
  const isReturning = previousPath.startsWith(`${path}/`);
  const previousPage = previousPath.slice(path.length);
  const tile = isReturning && page?.querySelector<HTMLElement>(`[data-page="${previousPage}"]`);
  if (tile) showAndFocus(tile);
  else focusFirstEl(page);
}

export function focusNewPages(): void {
  const route = useRoute();
  onMounted(restoreLostFocus);
  // With "post", this runs when the new page is already in the document.
  watch(() => route.path, focusPage, { flush: 'post' });
}
