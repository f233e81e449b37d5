import { BrowserWindow } from '../desktop/browser-window.ts';
import { clipboard, fillClipboard } from '../desktop/clipboard.ts';
import { chooseFile } from '../desktop/dialog.ts';
import { opened } from '../desktop/shell.ts';
import type { WindowStatus } from '../desktop/window-status.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

type Body = ControlRequest['body'];

const isRectangle = (value: unknown): boolean =>
  ['x', 'y', 'width', 'height'].every((side) => Number.isFinite((value as Body | null)?.[side]));

function changeWindow({ state, bounds, isFocused }: Body): unknown {
  const window = BrowserWindow.current;
  if (!window) throw new ControlError(404, 'No window is open');
  if (state === 'closed') return window.close();
  if (state !== undefined && !['normal', 'maximized', 'minimized'].includes(String(state)))
    throw new ControlError(400, 'state is normal, maximized, minimized or closed');
  if (bounds !== undefined && !isRectangle(bounds))
    throw new ControlError(400, 'bounds are {x, y, width, height}');
  window.actFromOutside({ state, bounds, isFocused } as Partial<WindowStatus>);
  return window.status;
}

function copy({ text }: Body): void {
  if (typeof text !== 'string') throw new ControlError(400, 'text is missing');
  fillClipboard(text);
}

function choose({ path }: Body): void {
  if (path !== undefined && typeof path !== 'string') throw new ControlError(400, 'path is a text');
  chooseFile(path);
}

/** What a user and the system can do to the program's window and around it. */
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
  { method: 'POST', pattern: '/desktop/clipboard', handle: ({ body }) => copy(body) },
  { method: 'POST', pattern: '/desktop/file', handle: ({ body }) => choose(body) },
];
