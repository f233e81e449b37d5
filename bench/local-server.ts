import type { IncomingMessage, Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Starts the server on a free port that only this machine can reach, and returns its address. */
export async function listen(server: Server): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve);
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/**
 * Whether a request comes from a website, or was sent to another host name. Any website in the user's browser can send
 * requests to this machine's ports.
 */
export function isForeign({ headers, socket }: IncomingMessage): boolean {
  const hosts = [`127.0.0.1:${socket.localPort}`, `localhost:${socket.localPort}`];
  const isOwnOrigin = !headers.origin || hosts.some((host) => headers.origin === `http://${host}`);
  return !hosts.includes(headers.host ?? '') || !isOwnOrigin;
}
