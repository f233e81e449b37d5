// @vitest-environment happy-dom
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive, shallowRef } from 'vue';
import { globalTip } from '#ui/core/layers/global-tips.ts';
import { useTips } from './use-tips.ts';

const inputMode = vi.hoisted(() => ({ value: 'mouse' }));
vi.mock('#ui/core/input/input-mode.ts', () => ({ inputMode }));

const texts = reactive({ first: 'One', second: 'Two' });
const isShown = shallowRef(true);
const control = (name: keyof typeof texts) => h('button', { id: name, ...useTips(() => texts[name]) });
document.body.innerHTML = '<div id="app"></div>';
createApp(() => isShown.value && [control('first'), control('second')]).mount('#app');

const dispatch = (name: string, event: string): void =>
  void document.querySelector(`#${name}`)!.dispatchEvent(new Event(event));
/** Waits for this time, in ms, and returns the text of the tip that the window shows then. */
const tipAfter = (time: number): string | undefined => {
  vi.advanceTimersByTime(time);
  return globalTip.value?.text;
};

vi.useFakeTimers();
afterAll(() => void vi.useRealTimers());
beforeEach(() => {
  dispatch('first', 'mouseleave');
  dispatch('second', 'mouseleave');
  vi.runAllTimers();
});

it('follows the pointer from one control to the next', () => {
  dispatch('first', 'mouseenter');
  expect([tipAfter(499), tipAfter(1)]).toEqual([undefined, 'One']);
  dispatch('first', 'mouseleave');
  dispatch('second', 'mouseenter');
  expect([tipAfter(0), tipAfter(500)]).toEqual([undefined, 'Two']);
  dispatch('second', 'mouseleave');
  expect([tipAfter(299), tipAfter(1)]).toEqual(['Two', undefined]);
});

it('opens when the controller moves the focus, and not when a click does', () => {
  dispatch('first', 'focus');
  expect(tipAfter(500)).toBeUndefined();
  inputMode.value = 'gamepad';
  dispatch('first', 'focus');
  expect(tipAfter(500)).toBe('One');
});

it('waits again when the text changes, and disappears with its control', async () => {
  dispatch('first', 'mouseenter');
  tipAfter(500);
  texts.first = 'Changed';
  await nextTick();
  expect([tipAfter(499), tipAfter(1)]).toEqual([undefined, 'Changed']);
  isShown.value = false;
  await nextTick();
  expect(globalTip.value).toBeUndefined();
});
