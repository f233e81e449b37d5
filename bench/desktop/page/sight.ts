import { onMessage } from './connection.ts';

/** A browser that others have opened knows nothing of the program's window. */
let isMinimised = false;

const state = Object.getOwnPropertyDescriptor(Document.prototype, 'visibilityState')!;
Object.defineProperties(document, {
  visibilityState: { get: () => (isMinimised ? 'hidden' : state.get!.call(document)) },
  hidden: { get: () => document.visibilityState === 'hidden' },
});

onMessage('seen', (isSeen) => {
  if (isSeen !== isMinimised) return;
  isMinimised = !isSeen;
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
});
