import { onMessage } from './connection.ts';

/** Whether the program's window is minimised. The browser itself only knows that if the bench has opened it. */
let isMinimised = false;

/** The browser's own `visibilityState`, which the bench replaces. */
const browserState = Object.getOwnPropertyDescriptor(Document.prototype, 'visibilityState')!;
Object.defineProperties(document, {
  visibilityState: { get: () => (isMinimised ? 'hidden' : browserState.get!.call(document)) },
  hidden: { get: () => document.visibilityState === 'hidden' },
});

onMessage('visible', (isVisible) => {
  const wasMinimised = isMinimised;
  isMinimised = !isVisible;
  if (isMinimised === wasMinimised) return;
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
});
