// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import HSBColorPicker from './HSBColorPicker.vue';
import type { LightColour } from './shown-colour.ts';

const store = vi.hoisted(() => ({
  getters: { getCustomizeColors: [] as string[] },
  set: (_: string, colours: string[]) => void (store.getters.getCustomizeColors = colours),
}));
vi.mock('#ui/core/store/store.ts', async () => {
  store.getters = (await import('vue')).reactive(store.getters);
  return { store };
});
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

beforeEach(() => void (store.getters.getCustomizeColors = []));

/** Shows a colour picker on a page that applies the reported changes. */
function show(RGB: LightColour, props = {}) {
  const model = reactive({ RGB, Show: true, ...props });
  const changes: LightColour[] = [];
  const onChange = (colour: LightColour) => {
    changes.push(colour);
    model.RGB = colour;
  };
  const app = createApp(() => h(HSBColorPicker, { ...model, onChange, onClose: () => (model.Show = false) }));
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
  onTestFinished(() => app.unmount());
  return { model, changes, leave: () => app.unmount() };
}

const boxes = () => [...document.querySelectorAll('input')];
const shown = () => boxes().map((box) => Number(box.value));

async function type(index: number, text: string): Promise<void> {
  const box = boxes()[index]!;
  box.value = text;
  box.dispatchEvent(new Event('input'));
  box.dispatchEvent(new Event('blur'));
  await nextTick();
}

async function press(index: number): Promise<void> {
  document.querySelectorAll<HTMLElement>('.colours > *')[index]!.click();
  await nextTick();
}
const PLUS = 7;
const YELLOW = 11;

it('converts a text back without rounding errors, and keeps the hue of a colour that has become grey', async () => {
  const { model, changes } = show('#633232');
  expect(shown()).toEqual([0, 49, 39]);
  await type(0, '120');
  await type(0, '240');
  await type(1, '0');
  await type(1, '100');
  expect(changes).toEqual(['#326332', '#323263', '#636363', '#000063']);
  model.RGB = '#FF0002';
  await nextTick();
  expect([shown(), changes.length]).toEqual([[359, 100, 100], 4]);
});

it('loads the colour whenever it opens, even for another light with the same text', async () => {
  const { model } = show('#326332');
  await type(1, '0');
  expect(shown()).toEqual([120, 0, 39]);
  model.Show = false;
  await nextTick();
  model.Show = true;
  await nextTick();
  expect(shown()).toEqual([0, 0, 39]);
});

it('emits an object of whole numbers if the colour is given as an object', async () => {
  const { changes } = show({ h: 200, s: 50, v: 80 });
  await press(YELLOW);
  document.querySelector<HTMLElement>('.m-slider-container')!.focus();
  Bus.emit('onGamepadKeyPressDown', { key: 'Select' });
  Bus.emit('onGamepadNavigation', { direction: 'up' });
  expect(changes).toEqual([
    { h: 57, s: 100, v: 100 },
    { h: 93, s: 100, v: 100 },
  ]);
});

it('stores colours in the empty slots first, and then replaces the chosen one', async () => {
  const { changes } = show('#000001');
  const storeBlue = async (blue: number) => {
    await type(2, String(blue));
    await press(PLUS);
  };
  for (const blue of [20, 40, 60]) await storeBlue(blue);
  expect(store.getters.getCustomizeColors).toEqual([
    '#000033',
    '#000066',
    '#000099',
    ...Array<string>(4).fill('transparent'),
  ]);
  const count = changes.length;
  await press(5);
  expect(changes).toHaveLength(count);

  store.getters.getCustomizeColors = Array<string>(7).fill('#ffffff');
  await press(4);
  expect(changes.at(-1)).toBe('#ffffff');
  await press(PLUS + 1);
  await press(PLUS);
  await press(PLUS);
  expect(store.getters.getCustomizeColors.map((colour) => colour === '#99d9ea')).toEqual([
    false,
    false,
    false,
    false,
    true,
    true,
    false,
  ]);
});

it('closes on the cancel key, even while a slider is being edited, unless it is always open', async () => {
  const cancel = () => Bus.emit('onGamepadKeyPressDown', { key: 'Cancel' });
  show('#ff0000', { trapFocus: false });
  expect(cancel()).toBe(true);
  const { model } = show('#ff0000');
  document.querySelector<HTMLElement>('.m-slider-container')!.focus();
  Bus.emit('onGamepadKeyPressDown', { key: 'Select' });
  expect([cancel(), model.Show]).toEqual([false, false]);
});

it('picks a shade by a press, except on the mark of the current shade', async () => {
  const { changes, leave } = show('#326332');
  const field = document.querySelector<HTMLElement>('.shade-field')!;
  field.getBoundingClientRect = () => new DOMRect(0, 0, 200, 100);
  field.setPointerCapture = () => undefined;
  const press = (on: Element, clientX: number) => {
    on.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX, clientY: 50 }));
    on.dispatchEvent(new PointerEvent('pointermove', { bubbles: true, clientX: clientX + 1, clientY: 50 }));
  };
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  press(field.firstElementChild!, 90);
  await nextFrame();
  expect(changes).toEqual([]);
  press(field, 200);
  await nextFrame();
  expect(changes).toEqual(['#008000']);
  // A colour that was picked just before the page closes is still reported.
  press(field, 100);
  leave();
  expect(changes.at(-1)).toBe('#408040');
});
