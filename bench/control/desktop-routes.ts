import type { Rectangle } from 'electron';
import { BrowserWindow } from '../desktop/browser-window.ts';
import { clipboard, setClipboard } from '../desktop/clipboard.ts';
import { chooseFile } from '../desktop/dialog.ts';
import { opened } from '../desktop/shell.ts';
import type { WindowStatus } from '../desktop/window-status.ts';
import { flag, readBody, text, wordOf, type BodyMember } from './read-body.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

type Body = ControlRequest['body'];

const rectangle: BodyMember<Rectangle> = {
  expected: '{x, y, width, height}',
  read(value) {
    // `Object` makes it safe to read members of any value, such as null.
    const { x, y, width, height } = Object(value) as Rectangle;
    return [x, y, width, height].every(Number.isFinite) ? { x, y, width, height } : undefined;
  },
};

function currentWindow(): BrowserWindow {
  if (BrowserWindow.current) return BrowserWindow.current;
  throw new ControlError(404, 'No window is open');
}

function measurePage(): unknown {
  const size = currentWindow().measurePage();
  if (size) return size;
  throw new ControlError(409, 'The page is in a browser of others');
}

/** Changes the window as the user or the system would. Returns its new status, or nothing if it closes. */
function changeWindow(body: Body): WindowStatus | undefined {
  const window = currentWindow();
  const change = readBody<{ state: string; bounds: Rectangle; isFocused: boolean }>(body, {
    state: wordOf(['normal', 'maximized', 'minimized', 'closed']),
    bounds: rectangle,
    isFocused: flag,
  });
  if (change.state === 'closed') {
    window.close();
    return undefined;
  }
  window.changeFromOutside(change as Partial<WindowStatus>);
  return window.status;
}

function copyText(body: Body): void {
  const { text: copiedText } = readBody<{ text: string }>(body, { text });
  if (copiedText === undefined) throw new ControlError(400, 'text is missing');
  setClipboard(copiedText);
}

/** The requests that act as the user and the system do: on the program's window, page, clipboard and file dialogs. */
export const desktopRoutes: ControlRoute[] = [
  {
    method: 'GET',
    pattern: '/desktop',
    handle: () => ({
      window: BrowserWindow.current?.status ?? null,
      clipboard: clipboard.readText(),
      ...opened,
    }),
  },
  { method: 'POST', pattern: '/desktop/window', handle: ({ body }) => changeWindow(body) },
  { method: 'GET', pattern: '/desktop/page', handle: measurePage },
  { method: 'DELETE', pattern: '/desktop/page', handle: () => currentWindow().crashPage() },
  { method: 'POST', pattern: '/desktop/clipboard', handle: ({ body }) => copyText(body) },
  {
    method: 'POST',
    pattern: '/desktop/file',
    handle: ({ body }) => chooseFile(readBody<{ path: string }>(body, { path: text }).path),
  },
];
