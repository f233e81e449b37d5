// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createApp, defineComponent, h, nextTick, ref } from 'vue';
import { buttonHints, useButtonHint } from '#ui/core/input/button-hints.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { useHintKeys } from './hint-keys.ts';

vi.mock('#ui/core/store/store.ts', () => ({ store: { getters: { isFocused: true } } }));

const runAction = vi.fn();
const isListOpen = ref(false);
const hasPageHint = ref(true);

const bar = defineComponent(() => (useHintKeys(), () => h('i')));
const page = defineComponent(() => {
  useButtonHint(
    () =>
      hasPageHint.value && { key: 'X', text: 'PlayPauseTips', hold: 1000, action: () => runAction('play') },
  );
  return () => h('i');
});
const list = defineComponent(() => {
  useButtonHint(() => ({ key: 'X', text: 'WallpaperDeleteHistory', action: () => runAction('delete') }));
  return () => h('i');
});
createApp(() => [h(bar), h(page), isListOpen.value && h(list)]).mount(document.createElement('div'));

beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());

/** Holds X for a time in ms, and returns the actions that ran. */
async function hold(time: number): Promise<string[]> {
  runAction.mockClear();
  Bus.emit('onGamepadKeyPressDown', { key: 'X' });
  await nextTick();
  vi.advanceTimersByTime(time);
  Bus.emit('onGamepadKeyPressUp', { key: 'X' });
  vi.advanceTimersByTime(2000);
  return runAction.mock.calls.flat();
}

it('runs the action of the newest hint for a button, once it was held long enough', async () => {
  expect(await hold(999)).toEqual([]);
  expect(await hold(3000)).toEqual(['play']);
  isListOpen.value = true;
  await nextTick();
  expect(await hold(0)).toEqual(['delete']);
  isListOpen.value = false;
  await nextTick();
  expect(await hold(1000)).toEqual(['play']);
});

it('leaves buttons without a hint to other listeners, and cancels the action of a hint that disappears', async () => {
  expect(Bus.emit('onGamepadKeyPressDown', { key: 'Y' })).toBe(true);
  runAction.mockClear();
  Bus.emit('onGamepadKeyPressDown', { key: 'X' });
  await nextTick();
  hasPageHint.value = false;
  await nextTick();
  vi.advanceTimersByTime(2000);
  expect(runAction).not.toHaveBeenCalled();
  expect(buttonHints.value).toEqual([]);
});
