/** Views under an open dialog leave the controller to it. */
export function isBehindDialog(view: Element | null): boolean {
  const topmost = [...document.querySelectorAll('.modal-container')].at(-1);
  return !!topmost && !topmost.contains(view);
}
