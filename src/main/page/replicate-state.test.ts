import { EventEmitter } from 'node:events';
import { beforeAll, expect, it, vi } from 'vitest';
import { listenToPage } from './page-channel.ts';
import { appStore } from '../store/app-store.ts';
import { startReplication } from './replicate-state.ts';

const { ipcMain } = vi.hoisted(() => ({ ipcMain: { on: vi.fn() } }));
vi.mock('electron', () => ({ ipcMain }));

/** Receives copies of the messages, as a real page does. */
class Page extends EventEmitter {
  received: unknown[] = [];
  isDestroyed = (): boolean => false;
  send = (_channel: string, message: unknown): void => void this.received.push(structuredClone(message));

  ask(name: string, payload?: unknown, id?: number): Promise<void> {
    const event = { sender: this, senderFrame: { url: 'app://bundle/index.html' } };
    return ipcMain.on.mock.lastCall?.[1](event, { name, payload, id });
  }
}

const notice = (mutation: string, payload: unknown): object => ({
  name: 'StoreMutationNotice',
  payload: { mutation, payload },
});

beforeAll(() => {
  listenToPage();
  startReplication();
});

it('sends a page the current state, then each mutation before the reply to the request for it', async () => {
  const page = new Page();
  appStore.dispatch('setTheme', 'light');
  expect(page.received).toEqual([]);

  await page.ask('StoreConnectRequest', undefined, 1);
  expect(page.received).toEqual([{ reply: 1, payload: appStore.state }]);

  page.received = [];
  appStore.dispatch('setAppVersion', '1.2.3');
  await page.ask('StoreDispatchRequest', { action: 'setEditing', payload: true });
  await page.ask('StoreDispatchPromiseRequest', { action: 'setTestMode', payload: true }, 2);
  await page.ask('StoreDispatchPromiseRequest', { action: 'unknown' }, 3);
  expect(page.received).toEqual([
    notice('SET_APPVERSION_APPMODE', '1.2.3'),
    notice('SET_EDITING', true),
    notice('SET_TEST_MODE', true),
    { reply: 2 },
    { reply: 3 },
  ]);
});

it('notifies a reloaded page only once, and a closed one no more', async () => {
  const page = new Page();
  await page.ask('StoreConnectRequest', undefined, 1);
  await page.ask('StoreConnectRequest', undefined, 1);
  page.received = [];
  appStore.dispatch('setEditing', false);
  page.emit('destroyed');
  appStore.dispatch('setEditing', true);
  expect(page.received).toEqual([notice('SET_EDITING', false)]);
});
