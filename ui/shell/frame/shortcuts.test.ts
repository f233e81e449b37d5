// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { listenForShortcuts } from './shortcuts.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));
listenForShortcuts();

it.each([
  ['l', 'KeyL', {}, true],
  // By its letter where the alphabet is Latin, and by its place elsewhere.
  ['l', 'KeyP', {}, true],
  ['д', 'KeyL', {}, true],
  ['L', 'KeyL', { shiftKey: true }, false],
  ['Д', 'KeyL', { shiftKey: true }, false],
  // So a Polish player types a letter.
  ['ł', 'KeyL', { altKey: true }, false],
])('Ctrl and %s at %s with %o: %s', (key, code, held, isTaken) => {
  bridge.send.mockClear();
  window.dispatchEvent(new KeyboardEvent('keydown', { key, code, ctrlKey: true, ...held }));
  expect(bridge.send.mock.calls.flat().includes('LogFolderRequest')).toBe(isTaken);
});
