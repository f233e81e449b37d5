// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { focusEl } from './focus.ts';
import { forgetFreshFocus, isTooSoon } from './fresh-focus.ts';
import { goBack } from './start-controller-input.ts';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

it('takes no press for what the focus has just come to, however long the page takes to show that', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] });
  const frames: (() => void)[] = [];
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
  document.body.innerHTML = '<button></button><button></button><p></p>';
  const [button, other] = document.querySelectorAll('button');
  const dialog = document.querySelector('p')!;
  const isSwallowed = (after: number, key = 'Select') => {
    vi.advanceTimersByTime(after);
    return isTooSoon(key);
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

  // So it is on the way back from a dialog, but not in what has come by itself meanwhile.
  const isSwallowedAfterBack = async () => {
    goBack();
    await vi.advanceTimersByTimeAsync(0);
    return isSwallowed(0);
  };
  dialog.className = 'modal-container';
  focusEl(button!);
  expect(await isSwallowedAfterBack()).toBe(true);
  dialog.remove();
  focusEl(other!);
  expect(isSwallowed(0)).toBe(true);

  document.body.append(dialog);
  dialog.addEventListener('cancel', () => {
    dialog.remove();
    focusEl(button!);
  });
  expect(await isSwallowedAfterBack()).toBe(false);
  focusEl(other!);
  expect(isSwallowed(0)).toBe(true);
  // Nothing is open that could be left.
  expect(await isSwallowedAfterBack()).toBe(true);
});
