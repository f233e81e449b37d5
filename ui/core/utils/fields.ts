/** Elements that need the arrow keys, the space bar and the enter key for themselves. */
const fields = 'input:not([type=checkbox], [type=button]), textarea, select, [contenteditable]';
export const isField = (element: Element): boolean => element.matches(fields);

/**
 * Takes the focus from a field, which makes the field apply what was typed. Returns false if no field has the focus.
 */
export function commitField(): boolean {
  const focused = document.activeElement as HTMLElement | null;
  const isFieldFocused = !!focused && isField(focused);
  if (isFieldFocused) focused.blur();
  return isFieldFocused;
}
