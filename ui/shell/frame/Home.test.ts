// @vitest-environment happy-dom
import { beforeAll, expect, it, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { defaultState } from '#common/store/state.ts';
import { connectStore } from '#ui/core/store/store.ts';
import Home from './Home.vue';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const root = document.documentElement;
const app = createApp(Home);

async function change(mutation: string, payload: unknown): Promise<void> {
  const [, take] = bridge.on.mock.calls.find(([name]) => name === 'StoreMutationNotice')!;
  take({ mutation, payload });
  await nextTick();
}

beforeAll(async () => {
  bridge.ask.mockResolvedValueOnce(defaultState());
  await connectStore();
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
});

it("wears the user's theme, and an edition's while there is one", async () => {
  expect(root.dataset.theme).toBe('dark');
  await change('SET_PREVIEW_THEME_APPMODE', 'selvaquorin');
  await change('SET_THEME_APPMODE', 'light');
  expect(root.dataset.theme).toBe('selvaquorin');
  await change('SET_PREVIEW_THEME_APPMODE', '');
  expect(root.dataset.theme).toBe('light');
});

it('drives the window from the title bar', () => {
  for (const button of document.querySelectorAll<HTMLElement>('.title-bar button')) button.click();
  expect(bridge.send.mock.calls).toEqual([['WindowMinimizeRequest'], ['WindowMaximizeRequest']]);
});
