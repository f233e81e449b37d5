import type { IncomingMessage, Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Takes a free port that only this machine reaches, and returns its address. */
export async function listen(server: Server): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve);
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/** Any website can send requests to this machine's ports from the user's browser. */
export function isForeign({ headers, socket }: IncomingMessage): boolean {
  const hosts = [`127.0.0.1:${socket.localPort}`, `localhost:${socket.localPort}`];
  const isOwnOrigin = !headers.origin || hosts.some((host) => headers.origin === `http://${host}`);
  return !hosts.includes(headers.host ?? '') || !isOwnOrigin;
}
