import { onMessage } from './connection.ts';

/** Whether the program's window is minimised. A browser that the bench hasn't opened doesn't know about that window. */
let isMinimised = false;

const browserState = Object.getOwnPropertyDescriptor(Document.prototype, 'visibilityState')!;
Object.defineProperties(document, {
  visibilityState: { get: () => (isMinimised ? 'hidden' : browserState.get!.call(document)) },
  hidden: { get: () => document.visibilityState === 'hidden' },
});

onMessage('seen', (isSeen) => {
  if (isSeen !== isMinimised) return;
  isMinimised = !isSeen;
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
});
