import type { WebRequest, WebRequestFilter } from 'electron';
import { netErrorName } from './net-error.ts';

type Completed = Extract<Parameters<WebRequest['onCompleted']>[0], (details: never) => void>;
type Failed = Extract<Parameters<WebRequest['onErrorOccurred']>[0], (details: never) => void>;
export type RequestDetails = Omit<
  Parameters<Failed>[0],
  'id' | 'error' | 'fromCache' | 'timestamp' | 'webContents'
>;

const everything = /^/;

/** `*` stands for anything, in the scheme, the host and the path. */
function patternOf({ urls }: WebRequestFilter): RegExp {
  if (urls.includes('<all_urls>') || urls.length === 0) return everything;
  const patterns = urls.map((url) => url.replace(/[\\^$.+?()[\]{}|]/g, '\\$&').replaceAll('*', '.*'));
  return new RegExp(`^(?:${patterns.join('|')})$`);
}

class Hook<Listener extends (details: never) => void> {
  #pattern = everything;
  #listener: Listener | null = null;

  /** There is one listener; the next replaces it. */
  readonly set = (filter: WebRequestFilter | Listener | null, listener: Listener | null = null): void => {
    const hasFilter = typeof filter === 'object' && filter !== null;
    this.#pattern = hasFilter ? patternOf(filter) : everything;
    this.#listener = hasFilter ? listener : filter;
  };

  tell(url: string, details: Parameters<Listener>[0]): void {
    if (this.#pattern.test(url)) this.#listener?.(details);
  }
}

let lastId = 0;

/** Tells the program how the requests of its page end. */
class BenchWebRequest implements Pick<WebRequest, 'onCompleted' | 'onErrorOccurred'> {
  readonly #completed = new Hook<Completed>();
  readonly #failed = new Hook<Failed>();
  readonly onCompleted = this.#completed.set;
  readonly onErrorOccurred = this.#failed.set;

  report(request: RequestDetails, result: { status: number } | { error: number }): void {
    const details = { ...request, id: ++lastId, fromCache: false, timestamp: Date.now() };
    if ('error' in result) {
      this.#failed.tell(request.url, { ...details, error: `net::${netErrorName(result.error)}` });
      return;
    }
    const ended = { statusCode: result.status, statusLine: `HTTP/1.1 ${result.status}`, error: 'net::OK' };
    this.#completed.tell(request.url, { ...details, ...ended });
  }
}

export const webRequest = new BenchWebRequest();
export const session = { defaultSession: { webRequest } };
