import { request } from 'node:http';
import type { ClientRequestConstructorOptions, Net } from 'electron';

/**
 * The local addresses of the hosts that the bench simulates. The program reaches no others, so no test depends on the
 * internet.
 */
export const hosts = new Map<string, string>();

/** No server listens on this port. */
const UNREACHABLE = 'http://127.0.0.1:9';

export const net = {
  async fetch(input, init) {
    const { hostname, pathname, search } = new URL(String(input));
    const localAddress = hosts.get(hostname);
    if (!localAddress) throw new Error('net::ERR_NAME_NOT_RESOLVED');
    try {
      return await fetch(localAddress + pathname + search, init);
    } catch (error) {
      throw (error as Error).name === 'TypeError' ? new Error('net::ERR_CONNECTION_RESET') : error;
    }
  },
  /** Node's requests have all members that the updater uses of Electron's. */
  request(options) {
    const { hostname, path, method, headers } = options as ClientRequestConstructorOptions;
    const { port } = new URL(hosts.get(hostname ?? '') ?? UNREACHABLE);
    return request({ host: '127.0.0.1', port, path, method, headers: { ...headers } }) as never;
  },
} satisfies Pick<Net, 'fetch' | 'request'>;

/** Electron's sessions have separate caches and cookies. The bench keeps neither. */
export const session = { fromPartition: (): object => ({}) };
