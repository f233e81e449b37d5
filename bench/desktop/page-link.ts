import type { WebSocket } from 'ws';
import type { FromPage, Handlers, ToPage } from './page/messages.ts';
import { decode, encode, type Frame } from './page/wire.ts';

type Handle = (...details: unknown[]) => void;

/** So many frames may be on their way; the page confirms them in smaller lots. */
const unreadLimit = 16;

/**
 * One live document in a browser. Every message leaves at once, unless the browser falls behind: then the ones
 * that wait become one frame, which costs it far less than one each.
 */
export class PageLink {
  readonly #socket: WebSocket;
  #unread = 0;
  #waiting: string[] = [];
  readonly ended: Promise<void>;

  constructor(socket: WebSocket, handlers: Omit<Handlers<FromPage>, 'read'>) {
    this.#socket = socket;
    this.ended = new Promise((resolve) => socket.once('close', () => resolve()));
    socket.on('error', () => socket.terminate());
    socket.on('message', (data: Buffer, isBinary: boolean) => {
      const message = decode(isBinary ? data : data.toString());
      const [name, ...details] = message as [keyof FromPage, ...unknown[]];
      if (name === 'read') return this.#confirm(details[0] as number);
      try {
        (handlers[name] as Handle)(...details);
      } catch (error) {
        // A fault in the program's listener is the program's, and must not end the connection.
        queueMicrotask(() => {
          throw error;
        });
      }
    });
  }

  post<Name extends keyof ToPage>(name: Name, ...details: ToPage[Name]): void {
    const frame = encode([name, ...details]);
    if (typeof frame === 'string') {
      this.#waiting.push(frame);
      if (this.#unread < unreadLimit) this.#sendWaiting();
    } else {
      this.#sendWaiting();
      this.#send(frame);
    }
  }

  #send(frame: Frame): void {
    this.#unread++;
    this.#socket.send(frame);
  }

  #sendWaiting(): void {
    if (this.#waiting.length > 0) this.#send(`[${this.#waiting.join(',')}]`);
    this.#waiting = [];
  }

  #confirm(frames: number): void {
    this.#unread -= frames;
    if (this.#unread < unreadLimit) this.#sendWaiting();
  }

  /** Lets the document end properly, its unload handlers included. */
  async leave(reason: string): Promise<void> {
    this.post('leave', reason);
    const timer = setTimeout(() => this.#socket.terminate(), 1000);
    await this.ended;
    clearTimeout(timer);
  }

  cut(): void {
    this.#socket.terminate();
  }
}
