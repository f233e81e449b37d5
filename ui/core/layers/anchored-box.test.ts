// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { createApp, defineComponent, h, ref } from 'vue';
import { useAnchoredBox } from './anchored-box.ts';

it('places the box above its target, or below it without room above, and always inside the page or dialog', () => {
  const box = ref(document.createElement('div'));
  document.body.append(box.value);
  document.body.getBoundingClientRect = () => new DOMRect(0, 30, 1000, 670);
  box.value.getBoundingClientRect = () => new DOMRect(0, 0, 200, 50);
  const page = Object.assign(document.documentElement, { currentCSSZoom: 1 });

  const dialog = document.createElement('div');
  dialog.getBoundingClientRect = () => new DOMRect(227, 127, 546, 426);

  const placeBox = (x: number, y: number, uncovered?: DOMRect, within?: Element) => {
    const target = () => new DOMRect(x, y, 40, 20);
    const view = defineComponent(() => {
      useAnchoredBox(box, target, { gap: 5, top: 12, side: 24, within: () => within }, () => uncovered)();
      return () => h('i');
    });
    createApp(view).mount(document.createElement('div'));
    const { style, dataset } = box.value;
    return [dataset.side, style.left, style.top, style.getPropertyValue('--pointer')].join(' ');
  };
  expect(placeBox(480, 300)).toBe('above 400px 245px 100px');
  expect(placeBox(480, 97)).toBe('above 400px 42px 100px');
  expect(placeBox(0, 96)).toBe('below 24px 121px -4px');
  expect(placeBox(950, 300)).toBe('above 776px 245px 194px');
  expect(placeBox(200, 300, new DOMRect(16, 118, 350, 600))).toBe('above 371px 285px -151px');
  expect(placeBox(260, 488, undefined, dialog)).toBe('above 251px 433px 29px');
  // In a large window, one px of the page's styles covers several px on screen.
  Object.assign(page, { currentCSSZoom: 2 });
  expect(placeBox(480, 300)).toBe('above 200px 122.5px 50px');
});
