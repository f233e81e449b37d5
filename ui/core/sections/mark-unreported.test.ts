// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { createApp, h, nextTick, ref } from 'vue';
import { markUnreported } from './mark-unreported.ts';

it('marks a view while the controller has reported nothing that it shows, unless the controller lacks that part', async () => {
  const isReported = ref<boolean | undefined>(false);
  const tag = ref('p');
  const view = (name: string, ...states: (() => boolean | undefined)[]) => ({
    setup() {
      for (const state of states) markUnreported(() => [state()]);
      return () => [h(tag.value, name), h('p', name)];
    },
  });
  const views = [
    view(
      'unreported',
      () => isReported.value,
      () => undefined,
    ),
    view(
      'partly reported',
      () => false,
      () => true,
    ),
    view('lacking', () => undefined),
  ];
  document.body.innerHTML = '<main></main>';
  createApp(() => views.map((component) => h(component))).mount('main');
  const markedViews = () =>
    [...document.querySelectorAll('[data-unreported]')].map((element) => element.textContent);
  expect(markedViews()).toEqual(['unreported', 'unreported']);
  // An element that a view creates later is marked, too.
  tag.value = 'b';
  await nextTick();
  expect(markedViews()).toEqual(['unreported', 'unreported']);
  isReported.value = true;
  await nextTick();
  expect(markedViews()).toEqual([]);
});
