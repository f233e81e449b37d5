import { paths, type FromPage, type Handlers, type ToPage } from './messages.ts';
import { encode } from './wire.ts';

/** The source of `receiver.ts`. The page server defines it in the page. */
declare const receiverScript: string;

const key = `?${crypto.randomUUID()}`;
const receiver = new Worker(URL.createObjectURL(new Blob([receiverScript])), {
  name: `ws://${location.host}${paths.toPage}${key}`,
});
/**
 * Messages to the program are sent by the page itself. A worker would lose those that are sent while the page closes.
 */
const socket = new WebSocket(`ws://${location.host}${paths.fromPage}${key}`);
const isOpen = new Promise((resolve) => socket.addEventListener('open', resolve));
const handlers: Partial<Handlers<ToPage>> = {};

export function post<Name extends keyof FromPage>(name: Name, ...details: FromPage[Name]): void {
  const text = encode([name, ...details]);
  if (socket.readyState === WebSocket.CONNECTING) void isOpen.then(() => socket.send(text));
  else if (socket.readyState === WebSocket.OPEN) socket.send(text);
}

export function onMessage<Name extends keyof ToPage>(name: Name, handler: Handlers<ToPage>[Name]): void {
  handlers[name] = handler as (typeof handlers)[Name];
}

receiver.addEventListener('message', ({ data }: MessageEvent<[keyof ToPage, ...unknown[]]>) => {
  const [name, ...details] = data;
  (handlers[name] as (...details: unknown[]) => void)(...details);
});
socket.addEventListener('close', () => handlers.leave?.('The program has ended.'));
