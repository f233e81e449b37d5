// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createApp, defineComponent, h, nextTick, ref } from 'vue';
import { buttonHints, useButtonHint } from '#ui/core/input/button-hints.ts';
import { Bus } from '#ui/core/messages/buses.ts';
import { hintKeys } from './hint-keys.ts';

vi.mock('#ui/core/store/store.ts', () => ({ store: { getters: { isFocused: true } } }));

const done = vi.fn();
const hasList = ref(false);
const hasPage = ref(true);

const bar = defineComponent(() => (hintKeys(), () => h('i')));
const page = defineComponent(() => {
  useButtonHint(
    () => hasPage.value && { key: 'X', text: 'PlayPauseTips', hold: 1000, action: () => done('play') },
  );
  return () => h('i');
});
const list = defineComponent(() => {
  useButtonHint(() => ({ key: 'X', text: 'WallpaperDeleteHistory', action: () => done('delete') }));
  return () => h('i');
});
createApp(() => [h(bar), h(page), hasList.value && h(list)]).mount(document.createElement('div'));

beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());

/** What was done while the button was held. */
async function hold(time: number): Promise<string[]> {
  done.mockClear();
  Bus.emit('onGamepadKeyPressDown', { key: 'X' });
  await nextTick();
  vi.advanceTimersByTime(time);
  Bus.emit('onGamepadKeyPressUp', { key: 'X' });
  vi.advanceTimersByTime(2000);
  return done.mock.calls.flat();
}

it('does what the newest hint of a button says, once it was held long enough', async () => {
  expect(await hold(999)).toEqual([]);
  expect(await hold(3000)).toEqual(['play']);
  hasList.value = true;
  await nextTick();
  expect(await hold(0)).toEqual(['delete']);
  hasList.value = false;
  await nextTick();
  expect(await hold(1000)).toEqual(['play']);
});

it('leaves a button without a hint to others, and does nothing for a hint that has gone', async () => {
  expect(Bus.emit('onGamepadKeyPressDown', { key: 'Y' })).toBe(true);
  done.mockClear();
  Bus.emit('onGamepadKeyPressDown', { key: 'X' });
  await nextTick();
  hasPage.value = false;
  await nextTick();
  vi.advanceTimersByTime(2000);
  expect(done).not.toHaveBeenCalled();
  expect(buttonHints.value).toEqual([]);
});
