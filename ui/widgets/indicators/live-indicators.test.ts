// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import StickIndicator from './StickIndicator.vue';
import TriggerBar from './TriggerBar.vue';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

let frames: (() => void)[] = [];
vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
vi.stubGlobal('cancelAnimationFrame', (id: number) => void (frames[id - 1] = () => {}));
const nextFrame = (): void => {
  const due = frames;
  frames = [];
  due.forEach((run) => run());
};

/** Where the dot was drawn last. */
let dot: number[] = [];
const drawing = {
  arc: (x: number, y: number) => void (dot = [x, y]),
  ...Object.fromEntries(
    ['setTransform', 'clearRect', 'beginPath', 'moveTo', 'lineTo', 'stroke', 'fill'].map((name) => [
      name,
      () => {},
    ]),
  ),
};
HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement) {
  return { ...drawing, canvas: this };
} as never;
vi.stubGlobal(
  'ResizeObserver',
  class {
    constructor(private readonly onSize: (entries: object[]) => void) {}
    observe(target: Element): void {
      this.onSize([{ target, devicePixelContentBoxSize: [{ inlineSize: 220, blockSize: 220 }] }]);
    }
    unobserve(): void {}
    disconnect(): void {}
  },
);

document.body.innerHTML = '<div id="app"></div>';
const all = (selector: string) => [...document.querySelectorAll(selector)];

it('draws the newest position once a frame, and that of one stick only', async () => {
  const props = reactive({ Side: 'Left' as 'Left' | 'Right' });
  const app = createApp(() => h(StickIndicator, props));
  app.mount('#app');
  const shown = () => [dot, ...all('.figure').map((text) => text.textContent)];

  for (let x = 0; x < 0.5; x += 0.01) EventBus.emit('onGamepadLSMoving', { x, y: 1 });
  EventBus.emit('onGamepadLSMoving', { x: 0.5, y: -0.25 });
  EventBus.emit('onGamepadRSMoving', { x: 1, y: 1 });
  expect(frames).toHaveLength(1);
  nextFrame();
  expect(shown()).toEqual([[25, -12.5], '50.00', '-25.00']);

  props.Side = 'Right';
  await nextTick();
  EventBus.emit('onGamepadLSMoving', { x: 1, y: 1 });
  nextFrame();
  expect(shown()).toEqual([[0, 0], '0.00', '0.00']);

  // A new graphics process knows nothing of what was drawn.
  dot = [];
  all('canvas')[0]!.dispatchEvent(new Event('contextrestored'));
  expect(dot).toEqual([0, 0]);

  EventBus.emit('onGamepadRSMoving', { x: 1, y: 1 });
  app.unmount();
  EventBus.emit('onGamepadRSMoving', { x: 1, y: 1 });
  expect(nextFrame).not.toThrow();
  expect(frames).toEqual([]);
});

it("shows a trigger's way in whole per cent, reached only at its end", () => {
  const app = createApp(() => h(TriggerBar, { triggerType: 'Right' }));
  app.mount('#app');
  const shown = [1, 128, 254, 255].map((RightTrigger) => {
    Bus.emit('onTriggerChange', { LeftTrigger: 9, RightTrigger });
    nextFrame();
    return all('text')[0]!.textContent;
  });
  expect(shown).toEqual(['0%', '50%', '99%', '100%']);
  app.unmount();
});
