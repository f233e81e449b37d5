import { createHash } from 'node:crypto';
import { connect, createServer, type Server } from 'node:net';
import { text } from 'node:stream/consumers';
import { system } from './system.ts';

export interface StartInfo {
  argv: string[];
  folder: string;
}

let pendingAnnouncement = Promise.resolve();
let lock: Server | undefined;

/**
 * The name of the socket that serves as the lock. The system removes it with its process, so that a killed process
 * doesn't block the next one.
 */
function lockName(): string {
  const name = `velkora-bench-${createHash('sha256').update(system.userData).digest('hex').slice(0, 20)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

function announce(start: StartInfo): Promise<void> {
  return new Promise((resolve) => {
    const socket = connect(lockName(), () => socket.end(JSON.stringify(start)));
    socket.on('error', () => resolve()).on('close', () => resolve());
  });
}

/**
 * Takes the lock of the user data folder. Returns false if another process has it. That one is then told how this one
 * was started.
 */
export function takeLock(start: StartInfo, onSecondStart: (start: StartInfo) => void): boolean {
  const server = createServer(async (socket) => {
    socket.on('error', () => undefined);
    onSecondStart(JSON.parse(await text(socket)) as StartInfo);
  });
  // `listening` is already set if the name was free. Otherwise an error event follows, which can be ignored.
  server.on('error', () => undefined).listen(lockName());
  if (!server.listening) pendingAnnouncement = announce(start);
  server.unref();
  lock = server;
  return server.listening;
}

export const releaseLock = (): void => void lock?.close();

/** Resolves when the first process has been told about this one. */
export const whenAnnounced = (): Promise<void> => pendingAnnouncement;
