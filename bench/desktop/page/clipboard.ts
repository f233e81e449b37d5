import { onMessage, post } from './connection.ts';

/** Whether the browser lets the page read the clipboard without asking the user. */
async function mayReadClipboard(): Promise<boolean> {
  const { state } = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName });
  return state === 'granted';
}

/** Sends the text of the system's clipboard to the program. Electron's `readText` must later return it at once. */
async function sendClipboard(): Promise<void> {
  // A page can only read the clipboard while it has the focus.
  if (!document.hasFocus() || !(await mayReadClipboard())) return;
  post('clipboardText', await navigator.clipboard.readText());
}
/** Sends the clipboard's text if possible. The browser refuses to read it if the page has just lost the focus. */
const tryToSendClipboard = (): void => void sendClipboard().catch(() => undefined);

addEventListener('focus', tryToSendClipboard);
// The browser only changes the clipboard after the events "copy" and "cut".
addEventListener('copy', () => setTimeout(tryToSendClipboard));
addEventListener('cut', () => setTimeout(tryToSendClipboard));

// Without the focus, a page can't write to the system's clipboard. Then only the program has the text.
onMessage('writeClipboard', (text) => {
  if (document.hasFocus()) navigator.clipboard.writeText(text).catch(() => undefined);
});
