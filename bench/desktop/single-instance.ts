import { createHash } from 'node:crypto';
import { connect, createServer, type Server } from 'node:net';
import { text } from 'node:stream/consumers';
import { system } from './system.ts';

export interface StartInfo {
  argv: string[];
  folder: string;
}

/** Resolves when the process that has the lock knows about this one. */
let announcement = Promise.resolve();
/** The server whose name is the lock. */
let lockServer: Server | undefined;

/** Returns the name of the lock. Only one server can listen to it, and the system frees it when that process ends. */
function lockName(): string {
  const folderDigest = createHash('sha256').update(system.userData).digest('hex');
  const name = `velkora-bench-${folderDigest.slice(0, 20)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

/** Tells the process with the lock how this one was started. Also resolves if that process has just ended. */
function announce(start: StartInfo): Promise<void> {
  return new Promise((resolve) => {
    const socket = connect(lockName(), () => socket.end(JSON.stringify(start)));
    socket.on('error', () => resolve()).on('close', () => resolve());
  });
}

/**
 * Lets only one process run with this user data folder. Returns true in the first process, where `onSecondStart` is
 * then called for each later one. In a later process, returns false, and sends `start` to the first one.
 */
export function takeLock(start: StartInfo, onSecondStart: (start: StartInfo) => void): boolean {
  const server = createServer(async (socket) => {
    socket.on('error', () => undefined);
    onSecondStart(JSON.parse(await text(socket)) as StartInfo);
  });
  // If the name is free, the server already listens when `listen` returns. Otherwise, it emits an error later.
  server.on('error', () => undefined).listen(lockName());
  const isFirst = server.listening;
  if (!isFirst) announcement = announce(start);
  // The lock must not keep the process running.
  server.unref();
  lockServer = server;
  return isFirst;
}

export const releaseLock = (): void => void lockServer?.close();

/** Resolves when the process with the lock knows about this one, or at once if this one has the lock. */
export const whenAnnounced = (): Promise<void> => announcement;
