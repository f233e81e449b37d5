import { goBack } from '#ui/core/input/start-controller-input.ts';
import { log } from '#ui/core/logger.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { bridge } from '#ui/core/platform.ts';

const shortcuts: Readonly<Record<string, () => void>> = {
  d: () => bridge.send('DevToolsRequest'),
  l: () => bridge.send('LogFolderRequest'),
  u: () => Bus.emit('showLogUploadDialog'),
  p: () => Bus.emit('requestSelectFileToUpdate'),
};

/** On a keyboard with other letters than Latin ones, the key's place counts. With Alt, they are typed. */
const letterOf = ({ key, code, shiftKey, altKey }: KeyboardEvent): string =>
  key > '\x7f' && !shiftKey && !altKey ? code.replace('Key', '').toLowerCase() : key;

function onKeyDown(event: KeyboardEvent): void {
  const letter = letterOf(event);
  const run = (event.ctrlKey || event.metaKey) && Object.hasOwn(shortcuts, letter) && shortcuts[letter];
  if (!run) return;
  event.preventDefault();
  log.info('shortcut', letter);
  run();
}

const [BACK, FORWARD] = [3, 4];

/** The browser's own going back would leave out the questions of the program's. */
function onMouseUp(event: MouseEvent): void {
  if (event.button !== BACK && event.button !== FORWARD) return;
  event.preventDefault();
  if (event.button === BACK) goBack();
}

export function listenForShortcuts(): void {
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('mouseup', onMouseUp);
}
