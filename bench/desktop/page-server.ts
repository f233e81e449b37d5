import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { WebSocketServer, type WebSocket } from 'ws';
import { isForeign, listen } from '../local-server.ts';
import type { PageConnection } from './live-page.ts';
import { programAddress } from './page-address.ts';
import { paths } from './page/messages.ts';
import { fetchResource } from './protocol.ts';
import { reportRequest } from './web-request.ts';

/** The members of `WebContents` that the server needs. */
interface ServedPage {
  readonly id: number;
  readonly loadedAddress: string;
  readonly preload: string;
  readonly icon: string;
  isDestroyed(): boolean;
  allowsNavigation(url: string): boolean;
  failToLoad(code: number, description: string): void;
  connect(connection: PageConnection): void;
}

/** Serves the page of the program's window to the browser. */
class PageServer extends EventEmitter<{ shown: [] }> {
  address = '';
  #page: ServedPage | undefined;
  readonly #sockets = new WebSocketServer({ noServer: true });
  /** Documents of which only one socket has connected yet, by the key in its address. */
  readonly #incompleteConnections = new Map<string, Partial<PageConnection>>();
  readonly #server = createServer((request, response) => {
    this.#handleRequest(request, response).catch((error: unknown) => {
      console.error('The bench failed to answer', request.url, error);
      response.destroy();
    });
  });

  async start(): Promise<void> {
    this.#server.on('upgrade', (request, socket, head) => {
      const [path, key = ''] = request.url!.split('?');
      const direction = (['fromPage', 'toPage'] as const).find((name) => paths[name] === path);
      if (!this.#page || !direction || isForeign(request)) return socket.destroy();
      this.#sockets.handleUpgrade(request, socket, head, (webSocket) =>
        this.#addSocket(key, direction, webSocket),
      );
    });
    this.address = await listen(this.#server);
  }

  show(page: ServedPage): void {
    this.#page = page;
    this.emit('shown');
  }

  /**
   * Connects the document when both of its sockets are open. Until then no message is read, as it couldn't be answered.
   */
  #addSocket(key: string, direction: keyof PageConnection, socket: WebSocket): void {
    socket.pause();
    socket.on('error', () => socket.terminate());
    const { fromPage, toPage } = {
      ...this.#incompleteConnections.get(key),
      [direction]: socket,
    } as Partial<PageConnection>;
    if (!fromPage || !toPage) return void this.#incompleteConnections.set(key, { fromPage, toPage });
    this.#incompleteConnections.delete(key);
    this.#page!.connect({ fromPage, toPage });
    fromPage.resume();
    toPage.resume();
  }

  async #handleRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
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
      await forwardToProgram(request, response, page);
    }
  }
}

/** Forwards a request to the program's protocol handler. */
async function forwardToProgram(
  request: IncomingMessage,
  response: ServerResponse,
  page: ServedPage,
): Promise<void> {
  const { method = 'GET', url: path = '/', headers } = request;
  const url = programAddress(page.loadedAddress, path);
  const referrer = headers.referer ?? '';
  const resource = await fetchResource({ url, method, referrer, headers: headers as Record<string, string> });

  const purpose = headers['sec-fetch-dest'];
  const isPage = purpose === 'document' || url === page.loadedAddress;
  if ('error' in resource) {
    // The response is deliberately invalid. If the connection just closed, the browser would repeat the request.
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
 * Puts the preload script before everything else in the page, also before its security policy, which doesn't apply to
 * preload scripts. It is inline so that, as in Electron, the page never has to wait for it.
 */
async function withPreload(html: string, preload: string): Promise<string> {
  const script = (await preloadScript(preload)).replaceAll('</script', '<\\/script');
  return html.replace(/<head[^>]*>/i, (head) => `${head}<script>${script}</script>`);
}

/** The program's preload script, with the bench's page scripts in place of the package "electron". */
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
