import type { Rectangle } from 'electron';
import { BrowserWindow } from '../desktop/browser-window.ts';
import { clipboard, setClipboard } from '../desktop/clipboard.ts';
import { chooseFile } from '../desktop/dialog.ts';
import { opened } from '../desktop/shell.ts';
import type { WindowStatus } from '../desktop/window-status.ts';
import { flag, readBody, text, wordOf } from './read-body.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

type Body = ControlRequest['body'];

const rectangle = [
  '{x, y, width, height}',
  (value: unknown): Rectangle | undefined => {
    const { x, y, width, height } = Object(value) as Rectangle;
    return [x, y, width, height].every(Number.isFinite) ? { x, y, width, height } : undefined;
  },
] as const;

function currentWindow(): BrowserWindow {
  if (BrowserWindow.current) return BrowserWindow.current;
  throw new ControlError(404, 'No window is open');
}

function measurePage(): unknown {
  const size = currentWindow().measurePage();
  if (size) return size;
  throw new ControlError(409, 'The page is in a browser of others');
}

function changeWindow(body: Body): unknown {
  const window = currentWindow();
  const change = readBody<{ state: string; bounds: Rectangle; isFocused: boolean }>(body, {
    state: wordOf(['normal', 'maximized', 'minimized', 'closed']),
    bounds: rectangle,
    isFocused: flag,
  });
  if (change.state === 'closed') return window.close();
  window.actFromOutside(change as Partial<WindowStatus>);
  return window.status;
}

function copyText(body: Body): void {
  const copied = readBody<{ text: string }>(body, { text }).text;
  if (copied === undefined) throw new ControlError(400, 'text is missing');
  setClipboard(copied);
}

/** What the user and the system can do to the program's window, the clipboard and file dialogs. */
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
