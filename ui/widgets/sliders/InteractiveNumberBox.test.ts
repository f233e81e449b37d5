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
])('makes of "%s" within %j %i, after a pause or once it is left', async (text, props, taken) => {
  const { value, field } = show(50, props);
  type(field, text);
  vi.advanceTimersByTime(499);
  expect(value.value).toBe(50);
  vi.advanceTimersByTime(1);
  await nextTick();
  expect([value.value, field.value]).toEqual([taken, String(taken)]);

  value.value = 50;
  await nextTick();
  type(field, text);
  field.dispatchEvent(new Event('blur'));
  expect(value.value).toBe(taken);
});

it('keeps what was typed when its view closes, and a value that was only looked at', () => {
  const { value, field, app } = show(35.9, {});
  field.dispatchEvent(new Event('blur'));
  expect(value.value).toBe(35.9);
  type(field, '12');
  app.unmount();
  expect(value.value).toBe(12);
});

const pointerOn = (field: HTMLElement) => (event: string, clientX: number) =>
  field.dispatchEvent(new PointerEvent(event, { clientX, pointerId: 1 }));

it('leaves its number to a hand that only clicks, also one that could not be typed', () => {
  const { value, field } = show(8000, { max: 5000 });
  const pointer = pointerOn(field);
  pointer('pointerdown', 100);
  for (const x of [99, 102]) pointer('pointermove', x);
  pointer('lostpointercapture', 102);
  field.dispatchEvent(new Event('blur'));
  expect(value.value).toBe(8000);
});

it('turns with a drag from where it began, and steps from what is being typed', async () => {
  const { value, field } = show(50, { step: 5 });
  const pointer = pointerOn(field);
  pointer('pointerdown', 100);
  const drag = (by: number) => {
    pointer('pointermove', 100 + by);
    return value.value;
  };
  expect([7, 1, -1, 900].map(drag)).toEqual([53, 50, 49, 100]);
  pointer('lostpointercapture', 0);
  type(field, '12');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }));
  expect(value.value).toBe(17);
});
