import { once } from 'node:events';
import type { WebSocket } from 'ws';
import type { FromPage, Handlers, ToPage } from './page/messages.ts';
import { decode, encode } from './page/wire.ts';

/** How long a page may take to unload, in ms. If its browser hangs, it never does. */
const UNLOAD_TIMEOUT = 1000;

/** Two sockets between a page and the program, one for each direction. */
export type PageConnection = Record<'fromPage' | 'toPage', WebSocket>;

let currentPage: PageConnection | undefined;
/** The browser still shows the page whose crash was simulated, but the program can't reach it any more. */
let crashedPage: PageConnection | undefined;

/** Sends a message to a page. Throws if the message can't be cloned, even without a page. */
function postTo<Name extends keyof ToPage>(
  page: PageConnection | undefined,
  name: Name,
  ...details: ToPage[Name]
): void {
  const text = encode([name, ...details]);
  // A page that has crashed can only be reloaded.
  const isDropped = page === crashedPage && name !== 'navigate';
  if (!isDropped) page?.toPage.send(text);
}

/** Makes a page unload. Its browser then only shows this reason. Resolves when the page has disconnected. */
async function unload(page: PageConnection | undefined, reason: string): Promise<void> {
  if (!page) return;
  postTo(page, 'unload', reason);
  const timer = setTimeout(() => page.fromPage.terminate(), UNLOAD_TIMEOUT);
  await once(page.fromPage, 'close');
  clearTimeout(timer);
}

/** The page that is connected to the program. There is only one at a time. */
export const livePage = {
  /** Connects a page, and unloads the previous one, which may still be open in another window. */
  connect(connection: PageConnection, handlers: Handlers<FromPage>): void {
    void unload(currentPage, 'The program is open in another window.');
    currentPage = connection;
    const { fromPage, toPage } = connection;
    fromPage.on('close', () => {
      toPage.terminate();
      if (currentPage === connection) currentPage = undefined;
    });
    fromPage.on('message', (data) => {
      // The crash was only simulated, so the page still sends messages.
      if (connection === crashedPage) return;
      const [name, ...details] = decode(String(data)) as [keyof FromPage, ...unknown[]];
      const handle = handlers[name] as (...details: unknown[]) => void;
      // An error of the handler must not close the socket.
      queueMicrotask(() => handle(...details));
    });
  },

  post<Name extends keyof ToPage>(name: Name, ...details: ToPage[Name]): void {
    postTo(currentPage, name, ...details);
  },

  /** Simulates a crash: from now on, messages from the page and to the page are dropped. */
  simulateCrash(): void {
    crashedPage = currentPage;
  },

  unload: (reason: string): Promise<void> => unload(currentPage, reason),
};
