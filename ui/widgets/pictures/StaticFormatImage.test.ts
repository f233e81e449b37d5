// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';

/** Shows a picture as after a restart of the program: only what is in the local storage is known. */
async function show(props: { assetsFolder: string; fileName?: string }) {
  vi.resetModules();
  const { default: StaticFormatImage } = await import('./StaticFormatImage.vue');
  const root = document.createElement('div');
  createApp(() => h(StaticFormatImage, props)).mount(root);
  return {
    address: () => root.querySelector('image')!.getAttribute('href')!.replace('static/devices/', ''),
    isSeen: () => root.querySelector('image')!.getAttribute('visibility') !== 'hidden',
    /** Acts as if the browser had loaded the current file, or failed to load it. */
    async finishLoading(event: 'load' | 'error') {
      root.querySelector('image')!.dispatchEvent(new Event(event));
      await nextTick();
    },
  };
}

it('falls back to a PNG, and remembers that', async () => {
  const first = await show({ assetsFolder: 'New/Red' });
  expect(first.address()).toBe('New/Red/Cover.svg');
  await first.finishLoading('error');
  expect(first.address()).toBe('New/Red/Cover.png');
  await first.finishLoading('load');
  expect(localStorage.getItem('static-format-image:New/Red:Cover')).toBe('png');

  const props = reactive({ assetsFolder: 'New/Red', fileName: 'Cover' });
  const next = await show(props);
  expect(next.address()).toBe('New/Red/Cover.png');
  props.fileName = 'Screen';
  await nextTick();
  expect(next.address()).toBe('New/Red/Screen.svg');
});

it('finds a picture whose format has changed, and hides one that is missing', async () => {
  localStorage.setItem('static-format-image:New/Blue:Cover', 'png');
  const redrawn = await show({ assetsFolder: 'New/Blue' });
  await redrawn.finishLoading('error');
  expect(redrawn.address()).toBe('New/Blue/Cover.svg');
  await redrawn.finishLoading('error');
  expect(redrawn.address()).toBe('New/Blue/Cover.svg');
  expect(redrawn.isSeen()).toBe(false);
  expect(localStorage.getItem('static-format-image:New/Blue:Cover')).toBe('png');
});

it('shows the first edition of a model instead of one that only a later version of the program knows', async () => {
  const props = reactive({ assetsFolder: 'V6/Pink' });
  const picture = await show(props);
  expect(picture.address()).toBe('V6/Pink/Cover.svg');
  await picture.finishLoading('error');
  await picture.finishLoading('error');
  expect(picture.address()).toBe('V6/White/Cover.svg');
  expect(picture.isSeen()).toBe(false);
  await picture.finishLoading('load');
  expect(picture.isSeen()).toBe(true);

  props.assetsFolder = 'V6/Black';
  await nextTick();
  expect(picture.address()).toBe('V6/Black/Cover.svg');
});
