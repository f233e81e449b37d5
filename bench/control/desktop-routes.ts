import { clipboard, fillClipboard } from '../desktop/clipboard.ts';
import { openWindows } from '../desktop/open-windows.ts';
import type { Answer } from '../desktop/page/messages.ts';
import { answerFirst, openQuestions } from '../desktop/questions.ts';
import { screen, type DisplayOutline } from '../desktop/screen.ts';
import { opened } from '../desktop/shell.ts';
import type { WindowStatus } from '../desktop/window-status.ts';
import { ControlError, type ControlRequest, type ControlRoute } from './route.ts';

type Body = ControlRequest['body'];

const isRectangle = (value: unknown): boolean =>
  ['x', 'y', 'width', 'height'].every((side) => Number.isFinite((value as Body | null)?.[side]));

function describeDesktop() {
  const [window] = openWindows.all;
  return {
    window: window ? window.describe() : null,
    displays: screen
      .getAllDisplays()
      .map(({ bounds, workArea, scaleFactor }) => ({ bounds, workArea, scaleFactor })),
    dialogs: openQuestions(),
    clipboard: clipboard.readText(),
    links: opened.links,
    files: opened.files,
  };
}

function changeWindow({ state, bounds, isFocused }: Body): unknown {
  const [window] = openWindows.all;
  if (!window) throw new ControlError(404, 'No window is open');
  if (state === 'closed') return window.close();
  if (state !== undefined && !['normal', 'maximized', 'minimized'].includes(String(state)))
    throw new ControlError(400, 'state is normal, maximized, minimized or closed');
  if (bounds !== undefined && !isRectangle(bounds))
    throw new ControlError(400, 'bounds are {x, y, width, height}');
  window.actFromOutside({ state, bounds, isFocused } as Partial<WindowStatus>);
  return window.describe();
}

function changeDisplays({ displays }: Body): void {
  const isUsable = Array.isArray(displays) && displays.length > 0;
  if (!isUsable || !displays.every((display: Body | null) => isRectangle(display?.bounds)))
    throw new ControlError(400, 'displays is a list of {bounds, workArea?, scaleFactor?}');
  screen.replaceDisplays(displays as DisplayOutline[]);
}

function answerDialog(body: Body): void {
  const fault = answerFirst(body as Answer);
  if (fault) throw new ControlError(400, fault);
}

function copy({ text }: Body): void {
  if (typeof text !== 'string') throw new ControlError(400, 'text is missing');
  fillClipboard(text);
}

const post = (pattern: string, act: (body: Body) => unknown): ControlRoute => ({
  method: 'POST',
  pattern,
  handle: ({ body }) => act(body),
});

/** What a user and the system can do to the program's window and around it. */
export const desktopRoutes: ControlRoute[] = [
  { method: 'GET', pattern: '/desktop', handle: describeDesktop },
  post('/desktop/window', changeWindow),
  post('/desktop/displays', changeDisplays),
  post('/desktop/clipboard', copy),
  post('/dialogs/answer', answerDialog),
];
