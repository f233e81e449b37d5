/**
 * All dialogs stack in one element over the page area, whichever view they belong to. Without a page area
 * there is none, and a dialog stays where it is.
 */
export function dialogHost(): HTMLElement | null {
  const host = document.getElementById('base-dialog-host');
  const pageArea = document.querySelector('#app > .app-content');
  if (host || !pageArea) return host;
  const made = document.createElement('div');
  made.id = 'base-dialog-host';
  pageArea.append(made);
  return made;
}
