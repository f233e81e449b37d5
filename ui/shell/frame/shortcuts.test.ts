// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { listenForShortcuts } from './shortcuts.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));
listenForShortcuts();

it.each([
  ['l', 'KeyL', {}, true],
  // The letter counts on Latin keyboards, and the position of the key on others.
  ['l', 'KeyP', {}, true],
  ['д', 'KeyL', {}, true],
  ['L', 'KeyL', { shiftKey: true }, false],
  ['Д', 'KeyL', { shiftKey: true }, false],
  // On a Polish keyboard, Alt and this key type a letter.
  ['ł', 'KeyL', { altKey: true }, false],
])('Ctrl and %s at %s with %o: %s', (key, code, modifiers, isShortcut) => {
  bridge.send.mockClear();
  window.dispatchEvent(new KeyboardEvent('keydown', { key, code, ctrlKey: true, ...modifiers }));
  expect(bridge.send.mock.calls.flat().includes('LogFolderRequest')).toBe(isShortcut);
});
