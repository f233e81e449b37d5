// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, nextTick } from 'vue';
import { i18n } from '#ui/locales/i18n.ts';
import StickWheel from './StickWheel.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
vi.mock('#ui/core/store/device-features.ts', () => ({
  getDeviceConfig: () => ({ MappingList: ['CRO', 'SQU'] }),
  isFeatureDisabled: () => false,
}));

it('emits one key for a slot, all keys for a preset, and none if the choice is cancelled', async () => {
  await i18n.use('en_US');
  document.body.innerHTML = '<div id="app"></div>';
  const onUpdateKey = vi.fn();
  const keys = { outline: 'NC', up: 'Up', under: 'Under', left: 'Left', right: 'Right' };
  createApp(() => h(StickWheel, { keys, onUpdateKey })).mount('#app');
  const click = (selector: string) => {
    document.querySelector<HTMLElement>(selector)!.click();
    return nextTick();
  };

  await click('.slot.left');
  await click('[aria-label="Close"]');
  expect(document.querySelector('[role=dialog]')).toBeNull();
  expect(onUpdateKey).not.toHaveBeenCalled();

  await click('.slot.left');
  await click('[aria-label="SQU"]');
  expect(document.querySelector('[role=dialog]')).toBeNull();
  await click('.preset:last-child');
  expect(onUpdateKey.mock.calls).toEqual([
    [{ left: 'SQU' }],
    [{ outline: 'KB_LSHIFT', up: 'KB_W', under: 'KB_S', left: 'KB_A', right: 'KB_D' }],
  ]);
});
