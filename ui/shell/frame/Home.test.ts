// @vitest-environment happy-dom
import { beforeAll, expect, it, vi } from 'vitest';
import { createApp, nextTick } from 'vue';
import { defaultState } from '#common/store/state.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { t } from '#ui/locales/i18n.ts';
import Home from './Home.vue';
import { showLoaderDuring } from './window-loader.ts';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const root = document.documentElement;
const app = createApp(Home);

async function mutate(mutation: string, payload: unknown): Promise<void> {
  const [, listener] = bridge.on.mock.calls.find(([name]) => name === 'StoreMutationNotice')!;
  listener({ mutation, payload });
  await nextTick();
}

beforeAll(async () => {
  bridge.ask.mockResolvedValueOnce(defaultState());
  await connectStore();
  document.body.innerHTML = '<div id="app"></div>';
  app.mount('#app');
});

it("shows the player's theme, or that of the controller's edition", async () => {
  expect(root.dataset.theme).toBe('dark');
  await mutate('SET_PREVIEW_THEME_APPMODE', 'selvaquorin');
  await mutate('SET_THEME_APPMODE', 'light');
  expect(root.dataset.theme).toBe('selvaquorin');
  await mutate('SET_PREVIEW_THEME_APPMODE', '');
  expect(root.dataset.theme).toBe('light');
});

it('minimises and maximises the window from the title bar', () => {
  for (const button of document.querySelectorAll<HTMLElement>('.title-bar button')) button.click();
  expect(bridge.send.mock.calls).toEqual([['WindowMinimizeRequest'], ['WindowMaximizeRequest']]);
});

it('shows the exit question over everything else that is open', async () => {
  vi.useFakeTimers();
  const close = document.querySelector<HTMLElement>('.title-bar-close')!;
  async function topmostAfterClose(): Promise<string> {
    close.click();
    await vi.runAllTimersAsync();
    return topmostDialog()!.textContent;
  }
  void showLoaderDuring(new Promise(() => undefined));
  await vi.runAllTimersAsync();
  expect(await topmostAfterClose()).toContain(t('ExitAppTips'));
  // Such a dialog can open by itself, for example for a firmware update.
  const laterDialog = Object.assign(document.createElement('div'), { className: 'modal-container' });
  document.getElementById('base-dialog-host')!.append(laterDialog);
  expect(await topmostAfterClose()).toContain(t('ExitAppTips'));
  vi.useRealTimers();
});
