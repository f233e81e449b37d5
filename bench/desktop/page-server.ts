import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { WebSocketServer, type WebSocket } from 'ws';
import { isForeign, listen } from '../local-server.ts';
import type { Connection } from './live-page.ts';
import { programAddress } from './page-address.ts';
import { paths } from './page/messages.ts';
import { fetchResource } from './protocol.ts';
import { reportRequest } from './web-request.ts';

/** What the server needs of the page that the program shows. */
interface Page {
  readonly id: number;
  readonly loadedAddress: string;
  readonly preload: string;
  readonly icon: string;
  isDestroyed(): boolean;
  allowsNavigation(url: string): boolean;
  failToLoad(code: number, description: string): void;
  connect(connection: Connection): void;
}

/** Gives the browser the page of the program's window. */
class PageServer extends EventEmitter<{ shown: [] }> {
  address = '';
  #page: Page | undefined;
  readonly #sockets = new WebSocketServer({ noServer: true });
  /** Of documents whose other socket has not come yet, by their keys. */
  readonly #halves = new Map<string, Partial<Connection>>();
  readonly #server = createServer((request, response) => {
    this.#answer(request, response).catch((error: unknown) => {
      console.error('The bench failed to answer', request.url, error);
      response.destroy();
    });
  });

  async start(): Promise<void> {
    this.#server.on('upgrade', (request, socket, head) => {
      const [path, key = ''] = request.url!.split('?');
      const way = (['fromPage', 'toPage'] as const).find((name) => paths[name] === path);
      if (!this.#page || !way || isForeign(request)) return socket.destroy();
      this.#sockets.handleUpgrade(request, socket, head, (half) => this.#join(key, way, half));
    });
    this.address = await listen(this.#server);
  }

  show(page: Page): void {
    this.#page = page;
    this.emit('shown');
  }

  /** Nothing is read before there is a way to answer. */
  #join(key: string, way: keyof Connection, socket: WebSocket): void {
    socket.pause();
    socket.on('error', () => socket.terminate());
    const { fromPage, toPage } = { ...this.#halves.get(key), [way]: socket } as Partial<Connection>;
    if (!fromPage || !toPage) return void this.#halves.set(key, { fromPage, toPage });
    this.#halves.delete(key);
    this.#page!.connect({ fromPage, toPage });
    fromPage.resume();
    toPage.resume();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const page = this.#page;
    if (isForeign(request)) {
      response.writeHead(403).end();
    } else if (!page || page.isDestroyed()) {
      response.writeHead(503).end('The program has no window.');
    } else if (request.url === paths.navigation) {
      response.writeHead(page.allowsNavigation(await text(request)) ? 204 : 403).end();
    } else if (request.url === '/favicon.ico') {
      response.end(await readFile(page.icon));
    } else {
      await passOn(request, response, page);
    }
  }
}

/** Every other path is the program's to serve. */
async function passOn(request: IncomingMessage, response: ServerResponse, page: Page): Promise<void> {
  const { method = 'GET', url: path = '/', headers } = request;
  const url = programAddress(page.loadedAddress, path);
  const referrer = headers.referer ?? '';
  const resource = await fetchResource({ url, method, referrer, headers: headers as Record<string, string> });

  const purpose = headers['sec-fetch-dest'];
  const isPage = purpose === 'document' || url === page.loadedAddress;
  if ('error' in resource) {
    // No HTTP at all: a browser asks again when a connection just ends.
    request.socket.end('-');
    if (isPage) page.failToLoad(resource.code, resource.error);
  } else {
    const { status, type, body } = resource;
    response
      .writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store' })
      .end(isPage ? await withPreload(String(body), page.preload) : body);
  }
  const resourceType = purpose === 'image' ? purpose : 'other';
  reportRequest({ url, method, referrer, resourceType, webContentsId: page.id }, resource);
}

/**
 * Before everything else, the page's security policy included: a preload script is not bound by it. In the page
 * itself, as none is waited for in a real window.
 */
async function withPreload(html: string, preload: string): Promise<string> {
  const script = (await preloadScript(preload)).replaceAll('</script', '<\\/script');
  return html.replace(/<head[^>]*>/i, (head) => `${head}<script>${script}</script>`);
}

/** The program's own preload script, which gets the bench's side of the window as "electron". */
async function preloadScript(preload: string): Promise<string> {
  const [bench, receiver, program] = await Promise.all([
    readFile(new URL('page.js', import.meta.url), 'utf8'),
    readFile(new URL('receiver.js', import.meta.url), 'utf8'),
    preload && readFile(preload, 'utf8'),
  ]);
  const { versions, platform, arch } = process;
  return `(() => {
const receiverScript = ${JSON.stringify(receiver)};
${bench}
((require, process) => {
${program}
})(() => electron, ${JSON.stringify({ versions, platform, arch })});
})();`;
}

export const pageServer = new PageServer();
