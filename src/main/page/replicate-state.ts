import type { WebContents } from 'electron';
import { notifyPage, onQuestion, onRequest } from './page-channel.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';

const pages = new Set<WebContents>();

/**
 * Keeps the pages' replicas up to date: a page that connects gets the whole state, and then every mutation. Also runs
 * the store's actions for pages. Call once.
 */
export function startReplication(): void {
  onQuestion('StoreConnectRequest', (_, page) => {
    // A page that was reloaded connects again, and already has this listener.
    if (!pages.has(page)) page.once('destroyed', () => pages.delete(page));
    pages.add(page);
    // This event makes the drivers stop what was started on a previous page, before the new page gets the state.
    deviceEventEmitter.emit('pageLoaded');
    return appStore.state;
  });
  // Both messages run an action of the store. Only the question tells the page when the action is done.
  onRequest('StoreDispatchRequest', (request) => appStore.dispatchAny(request));
  onQuestion('StoreDispatchPromiseRequest', (request) => appStore.dispatchAny(request));
  // Messages keep their order, so this reply tells the page that it has got all mutations of its earlier requests.
  onQuestion('StoreSettledRequest', () => {});
  appStore.subscribe((mutation) =>
    pages.forEach((page) => notifyPage(page, 'StoreMutationNotice', mutation)),
  );
}
