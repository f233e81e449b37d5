// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';
import { createApp, h } from 'vue';
import TextBtn from './TextBtn.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

const app = createApp(() => h(TextBtn, { onTap, onClose, showCloseBtn: true }, () => 'Add'));
const onTap = vi.fn();
const onClose = vi.fn();
document.body.innerHTML = '<div id="app"></div><i id="cover"></i>';
app.mount('#app');
const button = document.querySelector('button')!;
button.getBoundingClientRect = () => new DOMRect(10, 10, 100, 30);

afterEach(() => void vi.clearAllMocks());

const mouse = (type: string, target: Element, init: MouseEventInit = {}): void =>
  void target.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: 50, clientY: 20, ...init }));

it.each([
  ['something has slid under the pointer', {}, {}, 1],
  ['the pointer has left the button', {}, { clientX: 111 }, 0],
  ['another mouse button was pressed', { button: 2 }, {}, 0],
])('when %s before the release', (_, press, release, taps) => {
  mouse('mousedown', button, press);
  mouse('mouseup', document.querySelector('#cover')!, release);
  expect(onTap).toHaveBeenCalledTimes(taps);
});

it('taps once for an ordinary click, and not for its close mark', () => {
  mouse('mousedown', button);
  mouse('mouseup', button);
  button.click();
  expect(onTap).toHaveBeenCalledOnce();
  button.querySelector<HTMLElement>('.close')!.click();
  expect(onTap).toHaveBeenCalledOnce();
  expect(onClose).toHaveBeenCalledOnce();
});
