/** Elements that need the arrow keys, the space bar and the enter key for themselves. */
const formFields = 'input:not([type=checkbox], [type=button]), textarea, select, [contenteditable]';
export const isFormField = (element: Element): boolean => element.matches(formFields);

/** Makes the focused form field apply what the player has typed. Returns false if no form field has the focus. */
export function commitFormField(): boolean {
  const focused = document.activeElement as HTMLElement | null;
  const isFieldFocused = !!focused && isFormField(focused);
  if (isFieldFocused) focused.blur();
  return isFieldFocused;
}
