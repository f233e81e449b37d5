// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { createApp, h, nextTick, ref } from 'vue';
import { markUntold } from './mark-untold.ts';

it('marks a view while the controller has told nothing of it, and not one that it has no part of', async () => {
  const told = ref<boolean | undefined>(false);
  const view = (name: string, ...parts: (() => boolean | undefined)[]) => ({
    setup() {
      for (const part of parts) markUntold(() => [part()]);
      return () => [h('p', name), h('p', name)];
    },
  });
  const views = [
    view(
      'untold',
      () => told.value,
      () => undefined,
    ),
    view(
      'partly told',
      () => false,
      () => true,
    ),
    view('lacking', () => undefined),
  ];
  document.body.innerHTML = '<main></main>';
  createApp(() => views.map((one) => h(one))).mount('main');
  const marked = () => [...document.querySelectorAll('[data-untold]')].map((one) => one.textContent);
  expect(marked()).toEqual(['untold', 'untold']);
  told.value = true;
  await nextTick();
  expect(marked()).toEqual([]);
});
