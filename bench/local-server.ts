import type { IncomingMessage, Server } from 'node:http';
import type { AddressInfo } from 'node:net';

/** Starts the server on a free port that only this machine can reach, and returns its address. */
export async function listen(server: Server): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve);
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/** Whether another website has sent a request. Any site in the user's browser can reach this machine's ports. */
export function isFromOtherSite({ headers, socket }: IncomingMessage): boolean {
  const ownHosts = [`127.0.0.1:${socket.localPort}`, `localhost:${socket.localPort}`];
  const isOwnHost = ownHosts.includes(headers.host ?? '');
  const isOwnOrigin = !headers.origin || ownHosts.some((host) => headers.origin === `http://${host}`);
  return !isOwnHost || !isOwnOrigin;
}
