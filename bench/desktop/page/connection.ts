import { paths, type FromPage, type Handlers, type ToPage } from './messages.ts';
import { encode } from './wire.ts';

/** The source code of `receiver.ts`, which `page-server.ts` puts into the page. */
declare const receiverScript: string;

/** By this id, the server finds out that both sockets belong to the same page. */
const pageId = crypto.randomUUID();
/** Receives the messages from the bench. The worker's name is the address of its socket. */
const receiver = new Worker(URL.createObjectURL(new Blob([receiverScript])), {
  name: `ws://${location.host}${paths.toPage}?${pageId}`,
});
/** Sends the messages to the bench. A worker would lose those that are sent while the page closes. */
const socket = new WebSocket(`ws://${location.host}${paths.fromPage}?${pageId}`);
const socketOpened = new Promise((resolve) => socket.addEventListener('open', resolve));
/** The functions that handle the messages from the bench, by the names of the messages. */
const handlers: Partial<Handlers<ToPage>> = {};

/** Sends a message to the bench. Drops the message if the program has already ended. */
export function post<Name extends keyof FromPage>(name: Name, ...details: FromPage[Name]): void {
  const text = encode([name, ...details]);
  if (socket.readyState === WebSocket.CONNECTING) void socketOpened.then(() => socket.send(text));
  else if (socket.readyState === WebSocket.OPEN) socket.send(text);
}

/** Sets the function that handles a message from the bench. Each message has only one. */
export function onMessage<Name extends keyof ToPage>(name: Name, handler: Handlers<ToPage>[Name]): void {
  handlers[name] = handler as (typeof handlers)[Name];
}

receiver.addEventListener('message', ({ data }: MessageEvent<[keyof ToPage, ...unknown[]]>) => {
  const [name, ...details] = data;
  (handlers[name] as (...details: unknown[]) => void)(...details);
});
socket.addEventListener('close', () => handlers.unload?.('The program has ended.'));
