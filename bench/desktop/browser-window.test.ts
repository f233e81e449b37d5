import { expect, it, vi } from 'vitest';
import { app, BrowserWindow } from './index.ts';

const bounds = { x: 100, y: 50, width: 1200, height: 800 };

it('emits each change once, and restores maximised and minimised windows', () => {
  app.start();
  const window = new BrowserWindow({ ...bounds, minWidth: 1000, show: false });
  const emit = vi.spyOn(window, 'emit');
  const steps: [act: () => void, events: string[]][] = [
    [window.focus, []],
    [window.show, ['show', 'focus']],
    [window.maximize, ['maximize', 'resize', 'resized', 'move', 'moved']],
    [window.minimize, ['minimize', 'blur']],
    [window.minimize, []],
    [window.restore, ['maximize', 'focus']],
    [window.unmaximize, ['unmaximize', 'resize', 'resized', 'move', 'moved']],
    [() => window.changeFromOutside({ bounds: bounds }), []],
    [() => window.changeFromOutside({ bounds: { ...bounds, width: 10 } }), ['resize', 'resized']],
  ];
  for (const [act, events] of steps) {
    act();
    expect(emit.mock.calls.map(([name]) => name)).toEqual(events);
    emit.mockClear();
  }
  expect(window.getBounds()).toEqual({ ...bounds, width: 1000 });
});
