// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { isPageVisible, watchPageVisibility } from './page-visibility.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { ask: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));
/** Each one lets the main side reply to a question of the page. */
const replies: (() => void)[] = [];
bridge.ask.mockImplementation(() => new Promise<void>((resolve) => replies.push(resolve)));

it('tells the main side whether the page is visible, and runs frame callbacks also while it is hidden', async () => {
  const frames: unknown[] = [];
  vi.stubGlobal('requestAnimationFrame', (callback: unknown) => frames.push(callback));
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  watchPageVisibility();
  requestAnimationFrame(() => {});
  expect(frames).toHaveLength(1);

  isHidden.mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  await new Promise(requestAnimationFrame);
  expect(frames).toHaveLength(1);
  expect(document.documentElement.className).toBe('unseen');

  const animation = (endTime: number) => ({
    timeline: document.timeline,
    effect: { getComputedTiming: () => ({ endTime }) },
    finish: vi.fn(),
  });
  const [running, restarted, endless] = [animation(200), animation(200), animation(Infinity)];
  document.getAnimations = () =>
    (document.documentElement.className ? [running] : [running, restarted, endless]) as never;
  isHidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  expect([running, restarted, endless].map(({ finish }) => finish.mock.calls.length)).toEqual([0, 1, 0]);
  expect(bridge.ask.mock.calls).toEqual([
    ['PageSeenRequest', true],
    ['PageSeenRequest', false],
    ['PageSeenRequest', true],
  ]);

  // Only after the last reply, the page has caught up with what it missed.
  const isVisibleAfterReply = [];
  for (const reply of replies) {
    reply();
    await Promise.resolve();
    isVisibleAfterReply.push(isPageVisible.value);
  }
  expect(isVisibleAfterReply).toEqual([false, false, true]);
});
