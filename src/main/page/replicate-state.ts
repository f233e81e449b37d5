import type { WebContents } from 'electron';
import { notify, onQuestion, onRequest } from './page-channel.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';

/** Pages that hold a copy of the state. */
const pages = new Set<WebContents>();

/** Gives each page that asks the whole state, then every change of it, and runs the actions that pages wish. */
export function startReplication(): void {
  onQuestion('StoreConnectRequest', (_, page) => {
    // A page that was loaded anew is known already.
    if (!pages.has(page)) page.once('destroyed', () => pages.delete(page));
    pages.add(page);
    deviceEventEmitter.emit('pageLoaded');
    return appStore.state;
  });
  onRequest('StoreDispatchRequest', (wish) => appStore.dispatchAny(wish));
  onQuestion('StoreDispatchPromiseRequest', (wish) => appStore.dispatchAny(wish));
  onQuestion('StoreSettledRequest', () => {});
  appStore.subscribe((change) => pages.forEach((page) => notify(page, 'StoreMutationNotice', change)));
}
