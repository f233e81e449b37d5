import { request } from 'node:http';
import type { ClientRequestConstructorOptions, Net } from 'electron';

/** The local addresses of simulated hosts, by the hosts' real names. The program reaches no other hosts. */
export const localAddresses = new Map<string, string>();

/** An address at which no server listens. */
const UNREACHABLE = 'http://127.0.0.1:9';

/** Replaces Electron's `net`, with which the program and its updater send their requests. */
export const net = {
  /** Sends a request to the server that simulates its host. Throws the same errors as Electron. */
  async fetch(input, init) {
    const { hostname, pathname, search } = new URL(String(input));
    const localAddress = localAddresses.get(hostname);
    if (!localAddress) throw new Error('net::ERR_NAME_NOT_RESOLVED');
    try {
      return await fetch(localAddress + pathname + search, init);
    } catch (error) {
      // Node throws a `TypeError` if the connection breaks. Other errors are the program's own, such as a timeout.
      const isConnectionBroken = (error as Error).name === 'TypeError';
      throw isConnectionBroken ? new Error('net::ERR_CONNECTION_RESET') : error;
    }
  },
  /** Returns a request of Node, which has all members of Electron's requests that the updater uses. */
  request(options) {
    const { hostname, path, method, headers } = options as ClientRequestConstructorOptions;
    const { port } = new URL(localAddresses.get(hostname ?? '') ?? UNREACHABLE);
    return request({ host: '127.0.0.1', port, path, method, headers: { ...headers } }) as never;
  },
} satisfies Pick<Net, 'fetch' | 'request'>;

/** Electron's sessions have separate caches and cookies. The bench keeps neither. */
export const session = { fromPartition: (): object => ({}) };
