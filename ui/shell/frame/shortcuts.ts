import { goBack } from '#ui/core/input/start-controller-input.ts';
import { log } from '#ui/core/logger.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { bridge } from '#ui/core/platform.ts';

/** Pressed together with Ctrl, or with the command key. */
const shortcuts: Readonly<Record<string, () => void>> = {
  d: () => bridge.send('DevToolsRequest'),
  l: () => bridge.send('LogFolderRequest'),
  u: () => Bus.emit('showLogUploadDialog'),
  p: () => Bus.emit('requestSelectFileToUpdate'),
};

/**
 * The letter of a key. On keyboards without Latin letters, the position of the key counts. Shift and Alt are
 * excluded: no shortcut uses them, and with Alt, Latin keyboards type letters such as "ł".
 */
function letterOf({ key, code, shiftKey, altKey }: KeyboardEvent): string {
  const isNonLatin = key > '\x7f';
  return isNonLatin && !shiftKey && !altKey ? code.replace('Key', '').toLowerCase() : key;
}

function onKeyDown(event: KeyboardEvent): void {
  const letter = letterOf(event);
  const run = (event.ctrlKey || event.metaKey) && Object.hasOwn(shortcuts, letter) && shortcuts[letter];
  if (!run) return;
  event.preventDefault();
  log.info('shortcut', letter);
  run();
}

const [BACK_BUTTON, FORWARD_BUTTON] = [3, 4];

/**
 * Handles the mouse's back and forward buttons. The browser's own navigation would skip the program's checks, such as
 * for a firmware update that is running.
 */
function onMouseUp(event: MouseEvent): void {
  if (event.button !== BACK_BUTTON && event.button !== FORWARD_BUTTON) return;
  event.preventDefault();
  if (event.button === BACK_BUTTON) goBack();
}

export function listenForShortcuts(): void {
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('mouseup', onMouseUp);
}
