/** These need the arrows, the space bar and the enter key for themselves. */
const fields = 'input:not([type=checkbox], [type=button]), textarea, select, [contenteditable]';
export const isField = (element: Element): boolean => element.matches(fields);

/** Fields take what is typed when they are left. False when none has the focus. */
export function leaveField(): boolean {
  const focused = document.activeElement as HTMLElement | null;
  const isIn = !!focused && isField(focused);
  if (isIn) focused.blur();
  return isIn;
}
