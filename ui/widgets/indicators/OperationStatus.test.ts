// @vitest-environment happy-dom
import { afterAll, expect, it, vi } from 'vitest';
import { createApp, h, nextTick, ref } from 'vue';
import OperationStatus, { type Status } from './OperationStatus.vue';

vi.useFakeTimers();
afterAll(() => void vi.useRealTimers());

it('fails after the timeout, and shows each result for a while', async () => {
  const status = ref<Status>('normal');
  const view = () =>
    h(OperationStatus, {
      value: status.value,
      'onUpdate:value': (value: Status) => (status.value = value),
      timeout: 5000,
      normalText: 'Copy',
    });
  document.body.innerHTML = '<div id="app"></div>';
  createApp(view).mount('#app');
  const textAfter = async (time: number): Promise<string> => {
    await nextTick();
    vi.advanceTimersByTime(time);
    await nextTick();
    return document.body.textContent.trim();
  };

  status.value = 'processing';
  expect([await textAfter(4999), await textAfter(1)]).toEqual(['', 'Timeout']);
  expect([await textAfter(2999), await textAfter(1)]).toEqual(['Timeout', 'Copy']);

  // A result that comes before the timeout cancels the timeout.
  status.value = 'processing';
  await textAfter(4000);
  status.value = 'success';
  expect([await textAfter(2999), status.value, await textAfter(1)]).toEqual(['', 'success', 'Copy']);
});
