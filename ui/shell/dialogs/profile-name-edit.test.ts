// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { effectScope, ref } from 'vue';
import { profileNameEdit } from './profile-name-edit.ts';

vi.mock('#ui/core/platform.ts', () => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));

it.each([
  ['ä'.repeat(16), 0, 'x', 'ä'.repeat(16)],
  ['ä'.repeat(15), 3, 'xyz', `äääxy${'ä'.repeat(12)}`],
  ['', 0, '\u4e2d'.repeat(11), '\u4e2d'.repeat(10)],
  // Never cut within a character.
  ['a'.repeat(29), 1, '👍🏽', 'a'.repeat(29)],
])('has room for 32 bytes: into "%s" at %i comes "%s"', (name, at, typed, expected) => {
  const field = document.createElement('input');
  const { text, limit } = effectScope().run(() => profileNameEdit(ref(1), ref(field)))!;
  field.addEventListener('input', limit);
  field.value = name.slice(0, at) + typed + name.slice(at);
  field.setSelectionRange(at + typed.length, at + typed.length);
  field.dispatchEvent(new Event('input'));
  expect([field.value, text.value]).toEqual([expected, expected]);
  expect(field.selectionEnd).toBe(at + expected.length - name.length);
});
