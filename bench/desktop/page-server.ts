import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { basename, dirname, join } from 'node:path';
import { buffer, json } from 'node:stream/consumers';
import { WebSocketServer } from 'ws';
import { isForeign, listen } from '../local-server.ts';
import { prepareDocument } from './document.ts';
import { programAddress } from './page-address.ts';
import { paths, type Decision } from './page/messages.ts';
import { fetchResource, type Answer } from './protocol.ts';
import type { WebContents } from './web-contents.ts';
import { webRequest, type RequestDetails } from './web-request.ts';

interface Shown {
  contents: WebContents;
  preload: string;
  icon?: string;
}

/** What a browser calls the purpose of a request, in the program's words. */
const resourceTypes: Record<string, RequestDetails['resourceType']> = {
  document: 'mainFrame',
  iframe: 'subFrame',
  style: 'stylesheet',
  script: 'script',
  image: 'image',
  font: 'font',
  audio: 'media',
  video: 'media',
  empty: 'xhr',
};

/** Gives the browser the page of the program's window. */
class PageServer extends EventEmitter<{ shown: [] }> {
  address = '';
  #shown: Shown | undefined;
  readonly #sockets = new WebSocketServer({ noServer: true });
  readonly #server = createServer((request, response) => {
    this.#answer(request, response).catch((error: unknown) => {
      console.error('The bench failed to answer', request.url, error);
      response.destroy();
    });
  });

  async start(): Promise<void> {
    this.#server.on('upgrade', (request, socket, head) => {
      const { contents } = this.#shown ?? {};
      if (!contents || isForeign(request) || request.url !== paths.socket) return socket.destroy();
      this.#sockets.handleUpgrade(request, socket, head, (connection) => contents.connect(connection));
    });
    this.address = await listen(this.#server);
  }

  show(shown: Shown): void {
    this.#shown = shown;
    this.emit('shown');
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const shown = this.#shown;
    if (isForeign(request)) {
      response.writeHead(403).end();
    } else if (!shown || shown.contents.isDestroyed()) {
      response.writeHead(503).end('The program has no window.');
    } else if (request.url === paths.preload) {
      response.setHeader('Content-Type', 'text/javascript').end(await preloadScript(shown.preload));
    } else if (request.url === paths.decision && request.method === 'POST') {
      const isPrevented = shown.contents.isPrevented((await json(request)) as Decision);
      response.end(JSON.stringify({ isPrevented }));
    } else if (request.url === '/favicon.ico') {
      response.end(shown.icon && (await readFile(shown.icon)));
    } else {
      await this.#passOn(request, response, shown.contents);
    }
  }

  /** Every other path is the program's to serve. */
  async #passOn(request: IncomingMessage, response: ServerResponse, contents: WebContents): Promise<void> {
    const { method = 'GET', url: path = '/' } = request;
    const headers = Object.fromEntries(
      Object.entries(request.headers).map(([name, value]) => [name, `${value}`]),
    );
    const url = programAddress(contents.loadedAddress, path);
    const body = (await buffer(request)) as Buffer<ArrayBuffer>;
    const resource = await fetchResource({ url, method, headers, body });

    const purpose = headers['sec-fetch-dest'] ?? '';
    const isPage = purpose === 'document' || url === contents.loadedAddress;
    if ('error' in resource) {
      // No HTTP at all: a browser asks again when a connection just ends.
      request.socket.end('-');
      if (isPage) contents.failToLoad(resource.error);
    } else {
      const { status, headers, body } = isPage ? withPreload(resource) : resource;
      response
        .writeHead(status, { ...headers, 'Content-Length': body.length, 'Cache-Control': 'no-store' })
        .end(body);
    }
    const resourceType = resourceTypes[purpose] ?? 'other';
    const referrer = headers.referer ?? '';
    webRequest.report({ url, method, resourceType, referrer, webContentsId: contents.id }, resource);
  }
}

function withPreload(resource: Answer): Answer {
  const headers = Object.fromEntries(
    Object.entries(resource.headers).map(([name, value]) => [name.toLowerCase(), value]),
  );
  if (!String(headers['content-type']).startsWith('text/html')) return resource;
  const { 'content-security-policy': policy, ...others } = headers;
  const html = prepareDocument(resource.body.toString(), policy && String(policy));
  return { ...resource, headers: others, body: Buffer.from(html) };
}

/** The build puts the script for the bench beside the one for Electron. */
async function preloadScript(preload: string): Promise<string> {
  const script = await readFile(join(dirname(preload), `bench-${basename(preload)}`), 'utf8');
  const { versions, platform, arch } = process;
  const visible = { type: 'renderer', contextIsolated: true, sandboxed: true, versions, platform, arch };
  return `(function (process) {\n${script}\n})(${JSON.stringify(visible)});`;
}

export const pageServer = new PageServer();
