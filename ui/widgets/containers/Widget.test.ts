// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, type Component } from 'vue';
import IconBtn from '../buttons/IconBtn.vue';
import Widget from './Widget.vue';

const push = vi.hoisted(() => vi.fn(() => Promise.reject(new Error('refused'))));
vi.mock('vue-router', () => ({ useRouter: () => ({ push }) }));
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

it('opens its page by clicks on the tile and its header, and not on its content', () => {
  document.body.innerHTML = '<div id="app"></div>';
  const content = () => [h('p'), h(IconBtn, { src: 'icons/light' })];
  createApp(() =>
    h(Widget as Component, { Icon: 'icons/light', Title: 'Lights', Page: '/rgb' }, content),
  ).mount('#app');
  const opened = ['.widget', 'header', 'h3', 'p', 'button', 'button > *'].filter((selector) => {
    push.mockClear();
    document.querySelector(selector)!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    return push.mock.calls.length;
  });
  expect(opened).toEqual(['.widget', 'header', 'h3']);
  expect(push).not.toHaveBeenCalled();
});
