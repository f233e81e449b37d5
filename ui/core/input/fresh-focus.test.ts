// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { Bus } from '../messages/buses.ts';
import { focusEl } from './focus.ts';
import { forgetFreshFocus, pressKey } from './fresh-focus.ts';

it('takes no press for what the focus has just come to, however long the page takes to show that', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] });
  const frames: (() => void)[] = [];
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
  document.body.innerHTML = '<button></button><button></button>';
  const [button, other] = document.querySelectorAll('button');
  const heard = vi.fn();
  Bus.on('onGamepadKeyPressDown', heard);
  const isSwallowed = (after: number, key = 'Select') => {
    vi.advanceTimersByTime(after);
    heard.mockClear();
    pressKey({ key, deviceId: 'V6' });
    return !heard.mock.calls.length;
  };

  focusEl(button!);
  expect(isSwallowed(2000)).toBe(true);
  for (const show of frames) show();
  expect([isSwallowed(299), isSwallowed(0, 'Cancel'), isSwallowed(1)]).toEqual([true, false, false]);

  // Where the player has moved it, a press is meant.
  focusEl(other!);
  expect(isSwallowed(0)).toBe(true);
  forgetFreshFocus();
  expect(isSwallowed(0)).toBe(false);

  // So it is where B leads back to, but not in what has come by itself.
  const goBack = async () => {
    expect(isSwallowed(60, 'Cancel')).toBe(false);
    await vi.advanceTimersByTimeAsync(0);
  };
  await goBack();
  focusEl(button!);
  await goBack();
  expect(isSwallowed(0)).toBe(true);
  heard.mockImplementation(async ({ key }) => {
    // Some views take several ticks to give it back.
    for (let tick = 0; tick < 5; tick++) await nextTick();
    if (key === 'Cancel') focusEl(other!);
  });
  await goBack();
  expect(isSwallowed(0)).toBe(false);
  focusEl(button!);
  expect(isSwallowed(0)).toBe(true);

  // A second press of B within a moment leaves nothing more.
  await goBack();
  expect([isSwallowed(59, 'Cancel'), isSwallowed(1, 'Cancel')]).toEqual([true, false]);
});
