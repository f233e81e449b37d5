import { goBack } from '#ui/core/input/start-controller-input.ts';
import { log } from '#ui/core/logger.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { bridge } from '#ui/core/platform.ts';

/** What the program does when the player presses a letter together with Ctrl or the command key. */
const shortcuts: Readonly<Record<string, () => void>> = {
  d: () => bridge.send('DevToolsRequest'),
  l: () => bridge.send('LogFolderRequest'),
  u: () => Bus.emit('showLogUploadDialog'),
  p: () => Bus.emit('requestSelectFileToUpdate'),
};

/**
 * Returns the letter of a pressed key. On keyboards without Latin letters, the key's position counts: "д" is where
 * Latin keyboards have "l". With Shift or Alt, it doesn't: no shortcut uses them, and Latin keyboards type letters such
 * as "ł" with Alt.
 */
function letterOf({ key, code, shiftKey, altKey }: KeyboardEvent): string {
  const isLatin = key <= '\x7f';
  if (isLatin || shiftKey || altKey) return key;
  return code.replace('Key', '').toLowerCase();
}

function onKeyDown(event: KeyboardEvent): void {
  const letter = letterOf(event);
  const isShortcut = (event.ctrlKey || event.metaKey) && Object.hasOwn(shortcuts, letter);
  if (!isShortcut) return;
  event.preventDefault();
  log.info('shortcut', letter);
  shortcuts[letter]!();
}

// The mouse's side buttons, as events number them.
const BACK_BUTTON = 3;
const FORWARD_BUTTON = 4;

/**
 * Goes back when the player presses the mouse's back button. The browser itself would go back or forward without the
 * program's checks, even during a firmware update.
 */
function onMouseUp(event: MouseEvent): void {
  if (event.button !== BACK_BUTTON && event.button !== FORWARD_BUTTON) return;
  event.preventDefault();
  if (event.button === BACK_BUTTON) goBack();
}

/** Call once, when the program starts. */
export function listenForShortcuts(): void {
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('mouseup', onMouseUp);
}
