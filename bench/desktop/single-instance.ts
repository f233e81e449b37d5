import { createHash } from 'node:crypto';
import { connect, createServer, type Server } from 'node:net';
import { text } from 'node:stream/consumers';
import { system } from './system.ts';

export interface Start {
  argv: string[];
  folder: string;
}

let announcement = Promise.resolve();
let lock: Server | undefined;

/** These names live and end with their process, so a killed one leaves nothing that blocks the next. */
function lockName(): string {
  const name = `velkora-bench-${createHash('sha256').update(system.userData).digest('hex').slice(0, 20)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

function announce(start: Start): Promise<void> {
  return new Promise((resolve) => {
    const socket = connect(lockName(), () => socket.end(JSON.stringify(start)));
    socket.on('error', () => resolve()).on('close', () => resolve());
  });
}

/** True for the first process of a user data folder; any other tells the first one how it was started. */
export function takeLock(start: Start, onSecond: (start: Start) => void): boolean {
  const server = createServer(async (socket) => {
    socket.on('error', () => undefined);
    onSecond(JSON.parse(await text(socket)) as Start);
  });
  // Whether the name was free is known when this returns; the error comes later.
  server.on('error', () => undefined).listen(lockName());
  if (!server.listening) announcement = announce(start);
  server.unref();
  lock = server;
  return server.listening;
}

export const releaseLock = (): void => void lock?.close();

/** Settles when the first process has heard of this one. */
export const announced = (): Promise<void> => announcement;
