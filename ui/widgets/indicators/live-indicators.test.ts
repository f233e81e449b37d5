// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import type { Side } from '#common/records/profile.ts';
import type { GamepadState } from '#common/records/gamepad.ts';
import { defaultState } from '#common/store/state.ts';
import { updateInput } from '#ui/core/input/latest-input.ts';
import { connectStore } from '#ui/core/store/store.ts';
import StickIndicator from './StickIndicator.vue';
import TriggerBar from './TriggerBar.vue';

const { bridge } = vi.hoisted(() => ({ bridge: { ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const { AppModel } = defaultState();
const Devices = ['open', 'other'].map((deviceId) => ({ deviceId }));
bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices, CurrentDeviceId: 'open' } });
await connectStore();

const hold = (deviceId: string, moved: Partial<GamepadState>): void =>
  updateInput(deviceId, {
    ls: { x: 0, y: 0 },
    rs: { x: 0, y: 0 },
    LeftTrigger: 0,
    RightTrigger: 0,
    ...moved,
  });

let frames: (() => void)[] = [];
vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
vi.stubGlobal('cancelAnimationFrame', (id: number) => void (frames[id - 1] = () => {}));
const nextFrame = (): void => {
  const due = frames;
  frames = [];
  due.forEach((run) => run());
};

/** The position at which the dot was drawn last. */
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

it('draws the newest position of its own stick, once a frame', async () => {
  const props = reactive({ Side: 'Left' as Side });
  const app = createApp(() => h(StickIndicator, props));
  app.mount('#app');
  const shown = () => [dot, ...all('.figure').map((text) => text.textContent)];

  for (let x = 0; x < 0.5; x += 0.01) hold('open', { ls: { x, y: 1 } });
  hold('open', { ls: { x: 0.5, y: -0.25 }, rs: { x: 0, y: 1 } });
  hold('other', { ls: { x: 0.01, y: 0 } });
  expect(frames).toHaveLength(1);
  nextFrame();
  expect(shown()).toEqual([[25, -12.5], '50.00', '-25.00']);

  props.Side = 'Right';
  await nextTick();
  nextFrame();
  expect(shown()).toEqual([[0, 50], '0.00', '100.00']);
  hold('open', { ls: { x: 1, y: 1 }, rs: { x: 0, y: 1 } });
  expect(frames).toEqual([]);

  // After a crash of the graphics process, the canvas is empty, and the needle has to be drawn again.
  dot = [];
  all('canvas')[0]!.dispatchEvent(new Event('contextrestored'));
  expect(dot).toEqual([0, 50]);

  hold('open', { rs: { x: 1, y: 1 } });
  app.unmount();
  hold('open', {});
  expect(nextFrame).not.toThrow();
  expect(frames).toEqual([]);
});

it("shows a trigger's travel in whole per cent, rounded down", () => {
  const app = createApp(() => h(TriggerBar, { triggerType: 'Right' }));
  app.mount('#app');
  const shown = [1, 128, 254, 255].map((RightTrigger) => {
    hold('open', { LeftTrigger: 9, RightTrigger });
    hold('other', { RightTrigger: 77 });
    nextFrame();
    return all('text')[0]!.textContent;
  });
  expect(shown).toEqual(['0%', '50%', '99%', '100%']);
  app.unmount();
});
