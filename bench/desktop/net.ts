import { request } from 'node:http';
import type { ClientRequestConstructorOptions, Net } from 'electron';

/** Where the hosts are that the bench has itself. There are no others: no test depends on the world outside. */
export const hosts = new Map<string, string>();

/** A port that nobody listens at. */
const NOWHERE = 'http://127.0.0.1:9';

export const net = {
  async fetch(input, init) {
    const { hostname, pathname, search } = new URL(String(input));
    const local = hosts.get(hostname);
    if (!local) throw new Error('net::ERR_NAME_NOT_RESOLVED');
    try {
      return await fetch(local + pathname + search, init);
    } catch (error) {
      throw (error as Error).name === 'TypeError' ? new Error('net::ERR_CONNECTION_RESET') : error;
    }
  },
  /** Node's requests have all that the updater uses of Electron's. */
  request(options) {
    const { hostname, path, method, headers } = options as ClientRequestConstructorOptions;
    const { port } = new URL(hosts.get(hostname ?? '') ?? NOWHERE);
    return request({ host: '127.0.0.1', port, path, method, headers: { ...headers } }) as never;
  },
} satisfies Pick<Net, 'fetch' | 'request'>;

/** Sessions differ in what they keep, and here none keeps anything. */
export const session = { fromPartition: (): object => ({}) };
