// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';

/** As after a start of the program, with what it has stored. */
async function show(props: { assetsFolder: string; fileName?: string }) {
  vi.resetModules();
  const { default: StaticFormatImage } = await import('./StaticFormatImage.vue');
  const root = document.createElement('div');
  createApp(() => h(StaticFormatImage, props)).mount(root);
  return {
    address: () => root.querySelector('image')!.getAttribute('href')!.replace('static/devices/', ''),
    isSeen: () => root.querySelector('image')!.getAttribute('visibility') !== 'hidden',
    /** What comes of the file that is asked for now. */
    async end(event: 'load' | 'error') {
      root.querySelector('image')!.dispatchEvent(new Event(event));
      await nextTick();
    },
  };
}

it('falls back to a PNG, and begins with it from then on', async () => {
  const first = await show({ assetsFolder: 'New/Red' });
  expect(first.address()).toBe('New/Red/Cover.svg');
  await first.end('error');
  expect(first.address()).toBe('New/Red/Cover.png');
  await first.end('load');
  expect(localStorage.getItem('static-format-image:New/Red:Cover')).toBe('png');

  const props = reactive({ assetsFolder: 'New/Red', fileName: 'Cover' });
  const next = await show(props);
  expect(next.address()).toBe('New/Red/Cover.png');
  props.fileName = 'Screen';
  await nextTick();
  expect(next.address()).toBe('New/Red/Screen.svg');
});

it('finds a picture that has another format by now, and gives up on one that is missing', async () => {
  localStorage.setItem('static-format-image:New/Blue:Cover', 'png');
  const redrawn = await show({ assetsFolder: 'New/Blue' });
  await redrawn.end('error');
  expect(redrawn.address()).toBe('New/Blue/Cover.svg');
  await redrawn.end('error');
  expect(redrawn.address()).toBe('New/Blue/Cover.svg');
  expect(redrawn.isSeen()).toBe(false);
  expect(localStorage.getItem('static-format-image:New/Blue:Cover')).toBe('png');
});

it('shows the first edition of a model in place of one that only a later version has', async () => {
  const props = reactive({ assetsFolder: 'V6/Pink' });
  const picture = await show(props);
  expect(picture.address()).toBe('V6/Pink/Cover.svg');
  await picture.end('error');
  await picture.end('error');
  expect(picture.address()).toBe('V6/White/Cover.svg');
  expect(picture.isSeen()).toBe(false);
  await picture.end('load');
  expect(picture.isSeen()).toBe(true);

  props.assetsFolder = 'V6/Black';
  await nextTick();
  expect(picture.address()).toBe('V6/Black/Cover.svg');
});
