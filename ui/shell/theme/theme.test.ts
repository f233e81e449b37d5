// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { themeVar } from './theme.ts';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

it.each([
  ['theme-color', '#e84950'],
  ['--theme-color', '#e84950'],
  ['no-color', 'red'],
])('returns the value of the CSS variable "%s", or the fallback: %s', (name, value) => {
  document.documentElement.style.setProperty('--theme-color', ' #e84950 ');
  expect(themeVar(name, 'red')).toBe(value);
});
