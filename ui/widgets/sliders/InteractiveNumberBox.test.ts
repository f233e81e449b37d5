// @vitest-environment happy-dom
import { expect, it, onTestFinished, vi } from 'vitest';
import { createApp, h, nextTick, ref, type Component } from 'vue';
import InteractiveNumberBox from './InteractiveNumberBox.vue';

vi.useFakeTimers();

function show(start: number, props: object) {
  const value = ref(start);
  const app = createApp(() =>
    h(InteractiveNumberBox as Component, {
      ...props,
      value: value.value,
      'onUpdate:value': (next: number) => (value.value = next),
    }),
  );
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
  onTestFinished(() => app.unmount());
  const field = document.querySelector('input')!;
  field.setPointerCapture = () => {};
  return { value, field, app };
}

const macro = { min: 10, max: 10_000 };

function type(field: HTMLInputElement, text: string): void {
  field.value = text;
  field.dispatchEvent(new Event('input'));
}

it.each([
  ['5', macro, 10],
  ['abc', macro, 10],
  ['', macro, 10],
  ['007', {}, 7],
  ['２５０', macro, 250],
  ['13', { alignToStep: true, alignStep: 8 }, 16],
])(
  'commits "%s" with the props %j as %i, after a pause or when it loses the focus',
  async (text, props, committed) => {
    const { value, field } = show(50, props);
    type(field, text);
    vi.advanceTimersByTime(499);
    expect(value.value).toBe(50);
    vi.advanceTimersByTime(1);
    await nextTick();
    expect([value.value, field.value]).toEqual([committed, String(committed)]);

    value.value = 50;
    await nextTick();
    type(field, text);
    field.dispatchEvent(new Event('blur'));
    expect(value.value).toBe(committed);
  },
);

it('commits what was typed when its view closes, and never changes a value without any typing', () => {
  const { value, field, app } = show(35.9, {});
  field.dispatchEvent(new Event('blur'));
  expect(value.value).toBe(35.9);
  type(field, '12');
  app.unmount();
  expect(value.value).toBe(12);
});

const pointerDispatcher = (field: HTMLElement) => (event: string, clientX: number) =>
  field.dispatchEvent(new PointerEvent(event, { clientX, pointerId: 1 }));

it('keeps its number after a click that moves slightly, even a number beyond its limits', () => {
  const { value, field } = show(8000, { max: 5000 });
  const dispatchPointer = pointerDispatcher(field);
  dispatchPointer('pointerdown', 100);
  for (const x of [99, 102]) dispatchPointer('pointermove', x);
  dispatchPointer('lostpointercapture', 102);
  field.dispatchEvent(new Event('blur'));
  expect(value.value).toBe(8000);
});

it('changes by the distance of a drag, and steps from the number that is being typed', async () => {
  const { value, field } = show(50, { step: 5 });
  const dispatchPointer = pointerDispatcher(field);
  dispatchPointer('pointerdown', 100);
  const drag = (by: number) => {
    dispatchPointer('pointermove', 100 + by);
    return value.value;
  };
  expect([7, 1, -1, 900].map(drag)).toEqual([53, 50, 49, 100]);
  dispatchPointer('lostpointercapture', 0);
  type(field, '12');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }));
  expect(value.value).toBe(17);
});
