// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { createApp, h } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import KeyFrames from './KeyFrames.vue';

let events: unknown[];

beforeEach(() => {
  events = [];
  Element.prototype.setPointerCapture = () => {};
  document.body.innerHTML = '<div id="app"></div>';
  const strip = h(KeyFrames, {
    framesCount: 4,
    selectedFrame: 0,
    onSelectedFrameUpdate: (index) => events.push(index),
    onReorderFrame: ({ oldIndex, newIndex }) => events.push([oldIndex, newIndex]),
  });
  const app = createApp(() => strip);
  app.mount('#app');
  onTestFinished(() => app.unmount());
});

const frame = (number: number) => document.querySelector<HTMLElement>(`#btnKeyFrame${number}`)!;

it.each([
  ['the selected frame', 1, 58, 200, [[0, 2], 2]],
  ['another frame', 2, 1000, 200, [[1, 3]]],
  ['a frame to where it was', 2, 13, 200, []],
  ['a frame so briefly that it is a tap', 3, 58, 90, [2]],
  ['a frame so little that it is a tap', 3, 2, 900, [2]],
])('drags %s', (_, number, way, time, expected) => {
  const point = (type: string, clientX: number, timeStamp: number) => {
    const event = new PointerEvent(type, { clientX });
    frame(number).dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
  };
  point('pointerdown', 0, 0);
  point('pointermove', way, time);
  point('pointerup', way, time);
  point('lostpointercapture', way, time);
  frame(number).dispatchEvent(new MouseEvent('click', { detail: 1 }));
  expect(events).toEqual(expected);
});

it('moves a frame with the directions while the select key is held on it', () => {
  const go = () => Bus.emit('onGamepadNavigation', { direction: 'right' });
  frame(2).focus();
  expect(go()).toBe(true);
  frame(2).classList.add('active');
  expect([go(), go(), go()]).toEqual([false, false, false]);
  Bus.emit('onGamepadKeyPressUp', { key: 'Select' });
  expect(events).toEqual([[1, 3]]);
  expect(document.activeElement).toBe(frame(4));
});
