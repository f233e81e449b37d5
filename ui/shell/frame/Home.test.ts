// @vitest-environment happy-dom
import { beforeAll, expect, it, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { defaultState } from '#common/store/state.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { t } from '#ui/locales/i18n.ts';
import Home from './Home.vue';
import { waitFor } from './waiting.ts';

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

it('asks whether to exit over all else that is open', async () => {
  vi.useFakeTimers();
  const close = document.querySelector<HTMLElement>('.title-bar-close')!;
  async function topmostAfterClose(): Promise<string> {
    close.click();
    await vi.runAllTimersAsync();
    return topmostDialog()!.textContent;
  }
  void waitFor(new Promise(() => undefined));
  await vi.runAllTimersAsync();
  expect(await topmostAfterClose()).toContain(t('ExitAppTips'));
  // Such as an update that begins by itself.
  const later = Object.assign(document.createElement('div'), { className: 'modal-container' });
  document.getElementById('base-dialog-host')!.append(later);
  expect(await topmostAfterClose()).toContain(t('ExitAppTips'));
  vi.useRealTimers();
});
