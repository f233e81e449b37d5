// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h } from 'vue';
import KeyIconMapped from './KeyIconMapped.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
vi.mock('#ui/core/store/device-features.ts', () => ({
  getDeviceConfig: () => ({ Mapping: { Camera: 'Screenshot' } }),
}));
const inputMode = vi.hoisted(() => ({ value: 'mouse' }));
vi.mock('#ui/core/input/input-mode.ts', () => ({ inputMode }));

it("shows the model's own key, and keeps the focus for the controller only", () => {
  document.body.innerHTML = '<div id="app"></div>';
  const onTap = vi.fn();
  createApp(() => h(KeyIconMapped, { gkey: 'Camera', onTap })).mount('#app');
  const icon = document.querySelector<HTMLElement>('.key-icon')!;
  const hasFocusAfterTap = ['gamepad', 'mouse'].map((mode) => {
    inputMode.value = mode;
    icon.focus();
    icon.click();
    return document.activeElement === icon;
  });
  expect(hasFocusAfterTap).toEqual([true, false]);
  expect(onTap.mock.calls).toEqual([['Screenshot'], ['Screenshot']]);
});
