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
  expect(bridge.ask.mock.calls).toEqual([
    ['PageSeenRequest', true],
    ['PageSeenRequest', false],
  ]);
});
