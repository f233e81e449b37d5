// @vitest-environment happy-dom
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { createApp, h, nextTick } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import KeyFrames from './KeyFrames.vue';

let events: unknown[];

beforeEach(() => {
  events = [];
  Element.prototype.setPointerCapture = () => {};
  Object.assign(document.documentElement, { currentCSSZoom: 2 });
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

/** The numbers of the frames as the player sees them, from left to right. */
const shownOrder = () => {
  const positionOf = (number: number) => 29 * number + parseFloat(frame(number).style.translate);
  return [1, 2, 3, 4].sort((first, second) => positionOf(first) - positionOf(second)).join('');
};

it.each([
  ['the selected frame', 1, 116, 200, '3214', [[0, 2], 2]],
  ['another frame', 2, 1000, 200, '1432', [[1, 3]]],
  ['a frame back to its place', 2, 26, 200, '1234', []],
  ['a frame so briefly that it is a tap', 3, 116, 90, '1234', [2]],
  ['a frame so little that it is a tap', 3, 2, 900, '1234', [2]],
])('drags %s in a large window', async (_, number, distance, time, expectedOrder, expectedEvents) => {
  const dispatchPointer = (type: string, clientX: number, timeStamp: number) => {
    const event = new PointerEvent(type, { clientX });
    frame(number).dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
  };
  dispatchPointer('pointerdown', 0, 0);
  dispatchPointer('pointermove', distance, time);
  await nextTick();
  expect(shownOrder()).toBe(expectedOrder);
  dispatchPointer('pointerup', distance, time);
  dispatchPointer('lostpointercapture', distance, time);
  frame(number).dispatchEvent(new MouseEvent('click', { detail: 1 }));
  expect(events).toEqual(expectedEvents);
});

it('moves a frame with the directions while the select key is held on it', () => {
  const navigateRight = () => Bus.emit('onGamepadNavigation', { direction: 'right' });
  frame(2).focus();
  expect(navigateRight()).toBe(true);
  frame(2).classList.add('active');
  expect([navigateRight(), navigateRight(), navigateRight()]).toEqual([false, false, false]);
  Bus.emit('onGamepadKeyPressUp', { key: 'Select' });
  expect(events).toEqual([[1, 3]]);
  expect(document.activeElement).toBe(frame(4));
});
