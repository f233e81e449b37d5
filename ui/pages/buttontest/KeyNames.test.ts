// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp } from 'vue';
import KeyNames from './KeyNames.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
vi.mock('#ui/core/store/device-features.ts', () => ({
  getDeviceConfig: () => ({ Mapping: { FL1: 'L4', FR1: 'R4' } }),
}));

it('labels each key that has nothing printed on it', () => {
  document.body.innerHTML = '<svg id="app"></svg>';
  const testedKeys = new Map([['C2', { isLit: true }]]);
  createApp(KeyNames, { assetsFolder: 'Z9Pro/Black', testedKeys }).mount('#app');
  const labels = [...document.querySelectorAll('text')].map(
    ({ textContent, classList }) => textContent.trim() + (classList.contains('lit') ? '!' : ''),
  );
  expect(labels.toSorted()).toEqual(['C1', 'C2!', 'C3', 'C4', 'L4', 'R4', 'T1', 'T2', 'T3']);
});
