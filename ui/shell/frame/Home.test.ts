// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { defaultState } from '#common/store/state.ts';
import { connectStore } from '#ui/core/store/store.ts';
import Home from './Home.vue';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const root = document.documentElement;
const isFading = (): boolean => root.classList.contains('theme-bg-transitioning');
const app = createApp(Home);

async function change(mutation: string, payload: unknown): Promise<void> {
  const [, take] = bridge.on.mock.calls.find(([name]) => name === 'StoreMutationNotice')!;
  take({ mutation, payload });
  await nextTick();
}

beforeAll(async () => {
  vi.useFakeTimers();
  bridge.ask.mockResolvedValueOnce(defaultState());
  await connectStore();
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
});
afterAll(() => void vi.useRealTimers());

it('starts in the stored theme and fades from each theme to the next', async () => {
  expect([root.dataset.theme, isFading()]).toEqual(['dark', false]);

  root.style.setProperty('--app-bg', 'dark ground');
  await change('SET_THEME_APPMODE', 'light');
  expect([root.dataset.theme, isFading()]).toEqual(['light', true]);
  expect(root.style.getPropertyValue('--theme-transition-app-bg-old')).toBe('dark ground');

  // A change during the fade starts the whole time again.
  vi.advanceTimersByTime(200);
  await change('SET_PREVIEW_THEME_APPMODE', 'selvaquorin');
  vi.advanceTimersByTime(200);
  expect([root.dataset.theme, isFading()]).toEqual(['selvaquorin', true]);
  vi.advanceTimersByTime(20);
  expect(isFading()).toBe(false);

  await change('SET_THEME_APPMODE', 'dark');
  expect([root.dataset.theme, isFading()]).toEqual(['selvaquorin', false]);
});

it('drives the window from the title bar', () => {
  for (const button of document.querySelectorAll<HTMLElement>('.title-bar button')) button.click();
  expect(bridge.send.mock.calls).toEqual([['WindowMinimizeRequest'], ['WindowMaximizeRequest']]);
});
