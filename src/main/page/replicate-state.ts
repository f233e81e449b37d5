import type { WebContents } from 'electron';
import { notifyPage, onQuestion, onRequest } from './page-channel.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';

/** The pages that have a replica of the state. */
const pages = new Set<WebContents>();

/** Sends each page that connects the whole state, and then every mutation. Also runs the actions that pages request. */
export function startReplication(): void {
  onQuestion('StoreConnectRequest', (_, page) => {
    // A reloaded page connects again, but needs no second listener.
    if (!pages.has(page)) page.once('destroyed', () => pages.delete(page));
    pages.add(page);
    deviceEventEmitter.emit('pageLoaded');
    return appStore.state;
  });
  onRequest('StoreDispatchRequest', (request) => appStore.dispatchAny(request));
  onQuestion('StoreDispatchPromiseRequest', (request) => appStore.dispatchAny(request));
  // The reply itself is all that the page needs: it arrives after the mutations of earlier requests.
  onQuestion('StoreSettledRequest', () => {});
  appStore.subscribe((mutation) =>
    pages.forEach((page) => notifyPage(page, 'StoreMutationNotice', mutation)),
  );
}
