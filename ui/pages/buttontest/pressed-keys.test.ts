// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { Bus } from '#ui/core/messages/buses.ts';
import { usePressedKeys } from './pressed-keys.ts';

const getters = vi.hoisted(() => ({ isFocused: true, getCurrentDevice: { uniqueId: 'pad' } }));
vi.mock('#ui/core/store/store.ts', () => ({ store: { getters: reactive(getters) } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

const frames: (() => void)[] = [];
vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
const nextFrame = (): void => frames.splice(0).forEach((run) => run());

const press = (key: string, deviceId?: string) => Bus.emit('onGamepadKeyPressDown', { key, deviceId });
const release = (key: string, deviceId?: string) => Bus.emit('onGamepadKeyPressUp', { key, deviceId });

let keys: ReturnType<typeof usePressedKeys>;
const shown = () =>
  [...keys.traces].map(([key, { isLit, presses }]) => `${key}${presses}${isLit ? '*' : ''}`);
beforeEach(() => {
  const scope = effectScope();
  keys = scope.run(usePressedKeys)!;
  return () => scope.stop();
});

it('counts each press, and shows it for a frame however short it was', () => {
  press('B', 'pad');
  for (let taps = 0; taps < 2; taps++) {
    press('A', 'pad');
    release('A', 'pad');
  }
  expect(shown()).toEqual(['B1*', 'A2*']);
  nextFrame();
  expect(shown()).toEqual(['B1*', 'A2*']);
  nextFrame();
  expect(shown()).toEqual(['B1*', 'A2']);
  release('B', 'pad');
  expect(shown()).toEqual(['B1', 'A2']);
});

it('keeps the keys of the tested controller from the page, but not what is meant for a dialog', async () => {
  expect([press('A', 'pad'), press('LT', 'pad'), release('A', 'pad')]).toEqual([false, false, false]);
  expect([press('Select'), release('Select'), press('A', 'other')]).toEqual([true, true, true]);
  press('RealB', 'pad');
  document.body.innerHTML = '<div class="modal-container"></div>';
  expect([press('B', 'pad'), release('RealB', 'pad')]).toEqual([true, true]);
  document.body.innerHTML = '';
  expect([shown(), [...keys.held]]).toEqual([['A2*'], ['A']]);
});

it('holds nothing while the window is in the background', async () => {
  press('M', 'pad');
  nextFrame();
  nextFrame();
  const { store } = await import('#ui/core/store/store.ts');
  Object.assign(store.getters, { isFocused: false });
  await nextTick();
  expect([shown(), keys.held.size]).toEqual([['M1'], 0]);
});
