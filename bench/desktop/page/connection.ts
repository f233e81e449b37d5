import { paths, type FromPage, type Handlers, type ToPage } from './messages.ts';
import { decode, encode } from './wire.ts';

const socket = new WebSocket(`ws://${location.host}${paths.socket}`);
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

socket.addEventListener('message', ({ data }: MessageEvent<string>) => {
  const [name, ...details] = decode(data) as [keyof ToPage, ...unknown[]];
  (handlers[name] as (...details: unknown[]) => void)(...details);
});
socket.addEventListener('close', () => handlers.leave?.('The program has ended.'));
