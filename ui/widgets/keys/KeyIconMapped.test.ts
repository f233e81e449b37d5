// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h } from 'vue';
import KeyIconMapped from './KeyIconMapped.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
vi.mock('#ui/core/store/device-features.ts', () => ({
  getDeviceConfig: () => ({ Mapping: { Camera: 'Screenshot' } }),
}));

it("shows the model's own key", () => {
  document.body.innerHTML = '<div id="app"></div>';
  const onTap = vi.fn();
  createApp(() => h(KeyIconMapped, { gkey: 'Camera', onTap })).mount('#app');
  document.querySelector<HTMLElement>('.key-icon')!.click();
  expect(onTap).toHaveBeenCalledExactlyOnceWith('Screenshot');
});
