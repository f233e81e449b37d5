import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { WebSocketServer, type WebSocket } from 'ws';
import { isFromOtherSite, listen } from '../local-server.ts';
import type { PageConnection } from './live-page.ts';
import { programAddress } from './page-address.ts';
import { paths } from './page/messages.ts';
import { fetchResource } from './protocol.ts';
import { reportRequest } from './web-request.ts';

/** The members of `WebContents` that the server needs. */
interface ServedPage {
  readonly id: number;
  /** The address that the program has loaded, with a scheme of its own. */
  readonly loadedAddress: string;
  /** The path of the preload script, or ''. */
  readonly preload: string;
  readonly icon: string;
  isDestroyed(): boolean;
  /** Asks the program whether the page may navigate to an address. */
  allowsNavigation(url: string): boolean;
  failToLoad(code: number, description: string): void;
  connect(connection: PageConnection): void;
}

/** Serves the page that the program has loaded to any browser, and connects the two. Emits "serving" for each page. */
class PageServer extends EventEmitter<{ serving: [] }> {
  address = '';
  /** The program's page. Undefined until the program has loaded it. */
  #page: ServedPage | undefined;
  readonly #sockets = new WebSocketServer({ noServer: true });
  /** Pages that have opened only one of their two sockets so far, by the random ids that they have made up. */
  readonly #incompleteConnections = new Map<string, Partial<PageConnection>>();
  readonly #server = createServer((request, response) => {
    this.#handleRequest(request, response).catch((error: unknown) => {
      console.error('The bench failed to answer', request.url, error);
      response.destroy();
    });
  });

  async start(): Promise<void> {
    // A page opens a socket for each direction, with a path of its own.
    this.#server.on('upgrade', (request, socket, head) => {
      const [path, pageId = ''] = request.url!.split('?');
      const direction = (['fromPage', 'toPage'] as const).find((name) => paths[name] === path);
      if (isFromOtherSite(request) || !this.#page || !direction) return socket.destroy();
      this.#sockets.handleUpgrade(request, socket, head, (webSocket) =>
        this.#addSocket(pageId, direction, webSocket),
      );
    });
    this.address = await listen(this.#server);
  }

  serve(page: ServedPage): void {
    this.#page = page;
    this.emit('serving');
  }

  /** Connects a page with the program once both of its sockets are open. Until then, the page's messages wait. */
  #addSocket(pageId: string, direction: keyof PageConnection, socket: WebSocket): void {
    socket.pause();
    socket.on('error', () => socket.terminate());
    const earlierSocket = this.#incompleteConnections.get(pageId);
    const connection: Partial<PageConnection> = { ...earlierSocket, [direction]: socket };
    const { fromPage, toPage } = connection;
    if (!fromPage || !toPage) {
      this.#incompleteConnections.set(pageId, connection);
      return;
    }
    this.#incompleteConnections.delete(pageId);
    this.#page!.connect({ fromPage, toPage });
    fromPage.resume();
    toPage.resume();
  }

  /** Answers a browser. The program itself answers the requests for parts of its page. */
  async #handleRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const page = this.#page;
    if (isFromOtherSite(request)) {
      response.writeHead(403).end();
    } else if (!page || page.isDestroyed()) {
      response.writeHead(503).end('The program has no window.');
    } else if (request.url === paths.navigation) {
      // The page asks whether it may leave for the address in the body.
      const isAllowed = page.allowsNavigation(await text(request));
      response.writeHead(isAllowed ? 204 : 403).end();
    } else if (request.url === '/favicon.ico') {
      response.end(await readFile(page.icon));
    } else {
      await forwardToProgram(request, response, page);
    }
  }
}

/**
 * Answers a browser's request with what the program returns for it. Like Electron, then tells the program's listeners
 * for web requests how the request has ended.
 */
async function forwardToProgram(
  request: IncomingMessage,
  response: ServerResponse,
  page: ServedPage,
): Promise<void> {
  const { method = 'GET', url: path = '/', headers } = request;
  const url = programAddress(page.loadedAddress, path);
  const referrer = headers.referer ?? '';
  const resource = await fetchResource({ url, method, referrer, headers: headers as Record<string, string> });

  /** What the browser needs the resource for, such as "document" or "image". Other clients don't say it. */
  const destination = headers['sec-fetch-dest'];
  const isDocument = destination === 'document' || url === page.loadedAddress;
  if ('error' in resource) {
    // This isn't a valid response, so the browser reports an error. Without any response, it would repeat the request.
    request.socket.end('-');
    if (isDocument) page.failToLoad(resource.code, resource.error);
  } else {
    const { status, type, body } = resource;
    const content = isDocument ? await withPreload(String(body), page.preload) : body;
    response.writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(content);
  }
  // Electron has more types, but the program only logs them.
  const resourceType = destination === 'image' ? 'image' : 'other';
  reportRequest({ url, method, referrer, resourceType, webContentsId: page.id }, resource);
}

/** Inserts the preload script into a page, before the element with the security policy that would forbid it. */
async function withPreload(html: string, preloadPath: string): Promise<string> {
  const script = await preloadScript(preloadPath);
  // "</script" would end the script too early.
  const escapedScript = script.replaceAll('</script', '<\\/script');
  // The replacement is a function, as each "$" of the script could have a meaning in a text.
  return html.replace(/<head[^>]*>/i, (head) => `${head}<script>${escapedScript}</script>`);
}

/** Returns the program's preload script after those of the bench, which define the package `electron` for it. */
async function preloadScript(preloadPath: string): Promise<string> {
  const [benchScript, receiverScript, programScript] = await Promise.all([
    readFile(new URL('page.js', import.meta.url), 'utf8'),
    readFile(new URL('receiver.js', import.meta.url), 'utf8'),
    preloadPath && readFile(preloadPath, 'utf8'),
  ]);
  const { versions, platform, arch } = process;
  return `(() => {
const receiverScript = ${JSON.stringify(receiverScript)};
${benchScript}
((require, process) => {
${programScript}
})(() => electron, ${JSON.stringify({ versions, platform, arch })});
})();`;
}

export const pageServer = new PageServer();
