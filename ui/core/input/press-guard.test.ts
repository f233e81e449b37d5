// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { Bus } from '../messages/buses.ts';
import { focusEl } from './focus.ts';
import { clearAutomaticFocus, pressKey } from './press-guard.ts';

it('ignores a press on an element that has just been focused automatically, however late it was painted', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] });
  const frames: (() => void)[] = [];
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => frames.push(callback));
  document.body.innerHTML = '<button></button><button></button>';
  const [firstButton, secondButton] = document.querySelectorAll('button');
  const listener = vi.fn();
  Bus.on('onGamepadKeyPressDown', listener);
  const isIgnored = (delay: number, key = 'Select') => {
    vi.advanceTimersByTime(delay);
    listener.mockClear();
    pressKey({ key });
    return !listener.mock.calls.length;
  };

  focusEl(firstButton!);
  expect(isIgnored(2000)).toBe(true);
  for (const runFrame of frames) runFrame();
  expect([isIgnored(299), isIgnored(0, 'Cancel'), isIgnored(1)]).toEqual([true, false, false]);

  // After the player has moved the focus, presses are meant for the element that has it now.
  focusEl(secondButton!);
  expect(isIgnored(0)).toBe(true);
  clearAutomaticFocus();
  expect(isIgnored(0)).toBe(false);

  // When B returns the focus, the player also knows its element, but not when the program moves the focus later.
  const goBack = async () => {
    expect(isIgnored(0, 'Cancel')).toBe(false);
    await vi.advanceTimersByTimeAsync(0);
  };
  await goBack();
  focusEl(firstButton!);
  await goBack();
  expect(isIgnored(0)).toBe(true);
  listener.mockImplementation(async ({ key }) => {
    // Some views take several ticks to return the focus.
    for (let tick = 0; tick < 5; tick++) await nextTick();
    if (key === 'Cancel') focusEl(secondButton!);
  });
  await goBack();
  expect(isIgnored(0)).toBe(false);
  focusEl(firstButton!);
  expect(isIgnored(0)).toBe(true);
});

it('ignores a second press of B within 60 ms, but no later one that a busy page gets at the same time', () => {
  const listener = vi.fn();
  Bus.on('onGamepadKeyPressDown', listener);
  for (const time of [1000, 1059, 1119]) pressKey({ key: 'Cancel', time });
  expect(listener.mock.calls).toMatchObject([[{ time: 1000 }], [{ time: 1119 }]]);
});
