// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import { cancelTopmost } from '#ui/core/layers/open-dialogs.ts';
import LogUploadDialog from './LogUploadDialog.vue';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

document.body.innerHTML = '<div id="app"></div><div id="base-dialog-host"></div>';
createApp(LogUploadDialog).mount('#app');

/** Opens the dialog and confirms. Returns a function that ends the upload with a result. */
async function upload(): Promise<(data: { uploadId: string }) => Promise<void>> {
  let resolveRequest = (_: unknown): void => undefined;
  bridge.ask.mockReturnValueOnce(new Promise((resolve) => (resolveRequest = resolve)));
  Bus.emit('showLogUploadDialog');
  await nextTick();
  document.querySelector<HTMLElement>('.buttons button')!.click();
  await nextTick();
  return async (data) => {
    resolveRequest({ status: 'success', data });
    await new Promise(setImmediate);
  };
}
const shownId = (): string | undefined => document.querySelector('input')?.value;

it('ignores the result of an upload whose dialog was closed', async () => {
  const finishFirst = await upload();
  cancelTopmost();
  const finishSecond = await upload();
  await finishFirst({ uploadId: 'FIRST' });
  expect(shownId()).toBeUndefined();
  await finishSecond({ uploadId: 'SECOND' });
  expect(shownId()).toBe('SECOND');
});

it('keeps showing the id when the dialog is opened again', async () => {
  cancelTopmost();
  await nextTick();
  const finish = await upload();
  await finish({ uploadId: 'THIRD' });
  Bus.emit('showLogUploadDialog');
  await nextTick();
  expect(shownId()).toBe('THIRD');
});
