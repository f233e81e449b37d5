/** The open dialog that lies on top. One that fades out is closed already. */
export const topmostDialog = (): Element | undefined =>
  [...document.querySelectorAll('.modal-container:not(.fade-leave-active)')].at(-1);

/** Views under an open dialog leave the controller to it. */
export function isBehindDialog(view: Element | null): boolean {
  const topmost = topmostDialog();
  return !!topmost && !topmost.contains(view);
}
