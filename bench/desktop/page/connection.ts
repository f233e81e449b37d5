import { paths, type FromPage, type Handlers, type ToPage } from './messages.ts';
import { decode, encode, type Frame } from './wire.ts';

const socket = new WebSocket(`ws://${location.host}${paths.socket}`);
socket.binaryType = 'arraybuffer';

let waiting: Frame[] = [];
const handlers: Partial<Handlers<ToPage>> = {};

export function post<Name extends keyof FromPage>(name: Name, ...details: FromPage[Name]): void {
  const frame = encode([name, ...details]);
  if (socket.readyState === WebSocket.CONNECTING) waiting.push(frame);
  else if (socket.readyState === WebSocket.OPEN) socket.send(frame);
}

export function onMessage<Name extends keyof ToPage>(name: Name, handler: Handlers<ToPage>[Name]): void {
  handlers[name] = handler as (typeof handlers)[Name];
}

socket.addEventListener('open', () => {
  for (const frame of waiting) socket.send(frame);
  waiting = [];
});

function handle([name, ...details]: [keyof ToPage, ...unknown[]]): void {
  try {
    (handlers[name] as ((...details: unknown[]) => void) | undefined)?.(...details);
  } catch (error) {
    reportError(error);
  }
}

const confirmEvery = 4;
let unconfirmed = 0;

socket.addEventListener('message', ({ data }: MessageEvent<string | ArrayBuffer>) => {
  // Text holds any number of messages, a table one.
  const messages = typeof data === 'string' ? decode(data) : [decode(new Uint8Array(data))];
  for (const message of messages as [keyof ToPage, ...unknown[]][]) handle(message);
  if (++unconfirmed < confirmEvery) return;
  post('read', unconfirmed);
  unconfirmed = 0;
});
socket.addEventListener('close', () => handlers.leave?.('The program has ended.'));
