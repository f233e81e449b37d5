// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, type Component } from 'vue';
import Widget from './Widget.vue';

const push = vi.hoisted(() => vi.fn(() => Promise.reject(new Error('refused'))));
vi.mock('vue-router', () => ({ useRouter: () => ({ push }) }));
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

it('opens its page once for a double press, and again later', async () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="app"></div>';
  createApp(() => h(Widget as Component, { Icon: 'icons/light', Title: 'Lights', Page: '/rgb' })).mount(
    '#app',
  );
  const header = document.querySelector('header')!;
  header.click();
  await vi.advanceTimersByTimeAsync(300);
  header.click();
  expect(push.mock.calls).toEqual([['profileInfo/rgb']]);
  await vi.advanceTimersByTimeAsync(50);
  header.click();
  expect(push).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
