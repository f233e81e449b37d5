// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { followSight } from './page-sight.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { ask: vi.fn() } }));
vi.mock('../platform.ts', () => ({ bridge }));

it('tells when it is seen, and keeps nothing waiting for a frame while it is not', async () => {
  const frames: unknown[] = [];
  vi.stubGlobal('requestAnimationFrame', (run: unknown) => frames.push(run));
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  followSight();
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
  const [kept, begunAnew, endless] = [animation(200), animation(200), animation(Infinity)];
  document.getAnimations = () =>
    (document.documentElement.className ? [kept] : [kept, begunAnew, endless]) as never;
  isHidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  expect([kept, begunAnew, endless].map(({ finish }) => finish.mock.calls.length)).toEqual([0, 1, 0]);
  expect(bridge.ask.mock.calls).toEqual([
    ['PageSeenRequest', true],
    ['PageSeenRequest', false],
    ['PageSeenRequest', true],
  ]);
});
