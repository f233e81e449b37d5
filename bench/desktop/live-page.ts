import { once } from 'node:events';
import type { WebSocket } from 'ws';
import type { FromPage, Handlers, ToPage } from './page/messages.ts';
import { decode, encode } from './page/wire.ts';

/** How long a document may take to unload, in ms. A stopped browser never does. */
const UNLOAD_TIMEOUT = 1000;

/** The two WebSockets of a document, one for each direction. */
export type PageConnection = Record<'fromPage' | 'toPage', WebSocket>;

/** The connected document. */
let current: PageConnection | undefined;
/** The document whose process has crashed for the program. The browser still shows it. */
let crashed: PageConnection | undefined;

/** The only document that is connected to the program. */
export const livePage = {
  /** Connects a document and unloads the previous one. It can be a reload, or be open in another browser. */
  connect(connection: PageConnection, handlers: Handlers<FromPage>): void {
    void livePage.unload('The program is open in another window.');
    current = connection;
    const { fromPage, toPage } = connection;
    fromPage.on('close', () => {
      toPage.terminate();
      if (current === connection) current = undefined;
    });
    fromPage.on('message', (data) => {
      if (connection === crashed) return;
      const [name, ...details] = decode(String(data)) as [keyof FromPage, ...unknown[]];
      // An error in the program's listener must not close the connection.
      queueMicrotask(() => (handlers[name] as (...details: unknown[]) => void)(...details));
    });
  },

  /** Sends a message to the page. Throws if it can't be cloned, even if no page is connected. */
  post<Name extends keyof ToPage>(name: Name, ...details: ToPage[Name]): void {
    const text = encode([name, ...details]);
    if (current !== crashed || name === 'navigate') current?.toPage.send(text);
  },

  /** Simulates a crash: messages from and to the document are dropped from now on. It can only be reloaded. */
  simulateCrash: (): void => void (crashed = current),

  /** Unloads the document, and runs its unload handlers. Resolves when it has disconnected. */
  async unload(reason: string): Promise<void> {
    const socket = current?.fromPage;
    if (!socket) return;
    livePage.post('leave', reason);
    const timer = setTimeout(() => socket.terminate(), UNLOAD_TIMEOUT);
    await once(socket, 'close');
    clearTimeout(timer);
  },
};
