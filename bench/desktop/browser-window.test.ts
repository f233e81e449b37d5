import { expect, it, vi } from 'vitest';
import { app, BrowserWindow } from './index.ts';

const place = { x: 100, y: 50, width: 1200, height: 800 };

it('tells of every change once, and finds its way back from maximised and minimised', () => {
  app.start();
  const window = new BrowserWindow({ ...place, minWidth: 1000, show: false });
  const told = vi.spyOn(window, 'emit');
  const steps: [act: () => void, events: string[]][] = [
    [window.focus, []],
    [window.show, ['show', 'focus']],
    [window.maximize, ['maximize', 'resize', 'resized', 'move', 'moved']],
    [window.minimize, ['minimize', 'blur']],
    [window.minimize, []],
    [window.restore, ['maximize', 'focus']],
    [window.unmaximize, ['unmaximize', 'resize', 'resized', 'move', 'moved']],
    [() => window.actFromOutside({ bounds: place }), []],
    [() => window.actFromOutside({ bounds: { ...place, width: 10 } }), ['resize', 'resized']],
  ];
  for (const [act, events] of steps) {
    act();
    expect(told.mock.calls.map(([name]) => name)).toEqual(events);
    told.mockClear();
  }
  expect(window.getBounds()).toEqual({ ...place, width: 1000 });
});
