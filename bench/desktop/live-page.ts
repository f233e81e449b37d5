import { once } from 'node:events';
import type { WebSocket } from 'ws';
import type { FromPage, Handlers, ToPage } from './page/messages.ts';
import { decode, encode } from './page/wire.ts';

/** A browser that has stopped cannot end its page. */
const PATIENCE = 1000;

/** The two sockets of a document. */
export type Connection = Record<'fromPage' | 'toPage', WebSocket>;

let live: Connection | undefined;
/** The browser still has this document, but for the program its process has ended. */
let lost: Connection | undefined;

/** The one document that is open in a browser. */
export const livePage = {
  /** It takes the place of the one before, be it a reload or another browser. */
  connect(next: Connection, handlers: Handlers<FromPage>): void {
    void livePage.leave('The program is open in another window.');
    live = next;
    const { fromPage, toPage } = next;
    fromPage.on('close', () => {
      toPage.terminate();
      if (live === next) live = undefined;
    });
    fromPage.on('message', (data) => {
      if (next === lost) return;
      const [name, ...details] = decode(String(data)) as [keyof FromPage, ...unknown[]];
      // A fault in the program's listener is the program's, and must not end the connection.
      queueMicrotask(() => (handlers[name] as (...details: unknown[]) => void)(...details));
    });
  },

  /** What cannot be sent is a fault even when nobody listens. */
  post<Name extends keyof ToPage>(name: Name, ...details: ToPage[Name]): void {
    const text = encode([name, ...details]);
    if (live !== lost || name === 'navigate') live?.toPage.send(text);
  },

  /** What the document still says or is told gets lost. It can only be loaded anew. */
  lose: (): void => void (lost = live),

  /** Lets the document end properly, its unload handlers included. */
  async leave(reason: string): Promise<void> {
    const leaving = live?.fromPage;
    if (!leaving) return;
    livePage.post('leave', reason);
    const timer = setTimeout(() => leaving.terminate(), PATIENCE);
    await once(leaving, 'close');
    clearTimeout(timer);
  },
};
