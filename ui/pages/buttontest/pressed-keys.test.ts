// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import { usePressedKeys } from './pressed-keys.ts';

const input = vi.hoisted(() => ({
  getters: { isFocused: true, ButtonTestRawKeyMode: false, getCurrentDevice: { uniqueId: 'pad' } },
  held: new Set<string>(),
}));
vi.mock('#ui/core/store/store.ts', () => ({ store: { getters: reactive(input.getters) } }));
vi.mock('#ui/core/input/dispatcher.ts', () => ({ heldKeys: () => input.held }));
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

const frames: (() => void)[] = [];
vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
const nextFrame = (): void => frames.splice(0).forEach((run) => run());

const press = (key: string, deviceId?: string) => Bus.emit('onGamepadKeyPressDown', { key, deviceId });
const release = (key: string, deviceId?: string) => Bus.emit('onGamepadKeyPressUp', { key, deviceId });

let keys: ReturnType<typeof usePressedKeys>;
/** The keys that the page shows, such as "A2*": the key, its number of presses, and a star if it is lit. */
const shownKeys = () =>
  [...keys.testedKeys].map(([key, { isLit, presses }]) => `${key}${presses}${isLit ? '*' : ''}`);
beforeEach(() => {
  const scope = effectScope();
  keys = scope.run(usePressedKeys)!;
  return () => scope.stop();
});

it('counts each press, and shows even a short one for a frame', () => {
  press('B', 'pad');
  for (let taps = 0; taps < 2; taps++) {
    press('A', 'pad');
    release('A', 'pad');
  }
  expect(shownKeys()).toEqual(['B1*', 'A2*']);
  nextFrame();
  expect(shownKeys()).toEqual(['B1*', 'A2*']);
  nextFrame();
  expect(shownKeys()).toEqual(['B1*', 'A2']);
  release('B', 'pad');
  expect(shownKeys()).toEqual(['B1', 'A2']);
});

it('keeps the keys of the tested controller from the page, but not from a dialog', async () => {
  expect([press('A', 'pad'), press('LT', 'pad'), release('A', 'pad')]).toEqual([false, false, false]);
  expect([press('Select'), release('Select')]).toEqual([true, true]);
  expect([press('A', 'other'), release('A', 'other')]).toEqual([true, true]);
  press('RealB', 'pad');
  document.body.innerHTML = '<div class="modal-container"></div>';
  expect([press('B', 'pad'), release('RealB', 'pad')]).toEqual([true, true]);
  document.body.innerHTML = '';
  expect([shownKeys(), [...keys.heldKeys]]).toEqual([['A2*'], ['LT']]);
});

it('shows keys that were held before without letting them end the test, and none in the background', async () => {
  const { store } = await import('#ui/core/store/store.ts');
  const change = (getters: object): Promise<void> => {
    Object.assign(store.getters, getters);
    nextFrame();
    nextFrame();
    return nextTick();
  };
  press('M', 'pad');
  await change({ isFocused: false });
  expect([shownKeys(), keys.heldKeys.size]).toEqual([['M1'], 0]);

  input.held = new Set(['M', 'B']);
  await change({ isFocused: true });
  expect([shownKeys(), keys.heldKeys.size]).toEqual([['M2*', 'B1*'], 0]);
  press('M', 'pad');
  input.held = new Set(['M', 'A']);
  await change({ ButtonTestRawKeyMode: true });
  await change({});
  expect([shownKeys(), [...keys.heldKeys]]).toEqual([['B1', 'M3*', 'A1*'], ['M']]);
});
