import type { CustomScheme, Protocol, ProtocolRequest, ProtocolResponse } from 'electron';
import { app, demandReady } from './app.ts';

export interface ResourceRequest {
  /** As the page wrote it: nothing decoded, no dots resolved. */
  url: string;
  method: string;
  headers: Record<string, string>;
  body: Buffer<ArrayBuffer>;
}

export interface Answer {
  status: number;
  headers: Record<string, string | string[]>;
  body: Buffer;
}

/** A network error's number ends the request without an answer. */
type Resource = Answer | { error: number };

type Handler = (request: ResourceRequest) => Promise<Resource>;
type Respond = Parameters<Protocol['handle']>[1];
type RespondWithBuffer = Parameters<Protocol['registerBufferProtocol']>[1];

const handlers = new Map<string, Handler>();

function resourceFrom(response: Buffer | ProtocolResponse): Resource {
  if (Buffer.isBuffer(response)) return resourceFrom({ data: response });
  const { error, data = '', mimeType = 'text/html', charset, headers = {}, statusCode = 200 } = response;
  if (error !== undefined) return { error };
  if (typeof data !== 'string' && !Buffer.isBuffer(data)) throw new TypeError('A buffer is expected as data');
  const type = charset ? `${mimeType}; charset=${charset}` : mimeType;
  return { status: statusCode, headers: { 'Content-Type': type, ...headers }, body: Buffer.from(data) };
}

const fromBuffer =
  (respond: RespondWithBuffer): Handler =>
  ({ body, ...request }) =>
    new Promise((resolve) => {
      const uploadData = body.length > 0 ? [{ bytes: body }] : undefined;
      const asked: ProtocolRequest = { ...request, referrer: request.headers.referer ?? '', uploadData };
      respond(asked, (response) => resolve(resourceFrom(response)));
    });

const fromResponse =
  (respond: Respond): Handler =>
  async ({ url, method, headers, body }) => {
    const request = new Request(url, { method, headers, body: body.length > 0 ? body : undefined });
    Object.defineProperty(request, 'url', { value: url });
    const response = await respond(request);
    if (response.type === 'error') return { error: -2 };
    return {
      status: response.status,
      headers: Object.fromEntries(response.headers),
      body: Buffer.from(await response.arrayBuffer()),
    };
  };

function register(scheme: string, handler: Handler): boolean {
  demandReady('A protocol');
  if (handlers.has(scheme)) return false;
  handlers.set(scheme, handler);
  return true;
}

type Provided =
  | 'handle'
  | 'isProtocolHandled'
  | 'isProtocolRegistered'
  | 'registerBufferProtocol'
  | 'registerSchemesAsPrivileged'
  | 'unhandle'
  | 'unregisterProtocol';

export const protocol: Pick<Protocol, Provided> = {
  registerSchemesAsPrivileged(schemes: CustomScheme[]) {
    // The page's own port already has all that these privileges give.
    if (app.isReady() && schemes.length > 0)
      throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready');
  },
  handle(scheme, respond) {
    if (!register(scheme, fromResponse(respond)))
      throw new Error(`Failed to register protocol: ${scheme} already has a handler`);
  },
  registerBufferProtocol: (scheme, respond) => register(scheme, fromBuffer(respond)),
  isProtocolHandled: (scheme) => handlers.has(scheme),
  isProtocolRegistered: (scheme) => handlers.has(scheme),
  unhandle: (scheme) => void handlers.delete(scheme),
  unregisterProtocol: (scheme) => handlers.delete(scheme),
};

/** Asks the program for what its page requests. */
export async function fetchResource(request: ResourceRequest): Promise<Resource> {
  const handler = handlers.get(request.url.slice(0, request.url.indexOf(':')));
  if (!handler) return { error: -302 };
  try {
    return await handler(request);
  } catch (error) {
    console.error('The program failed to answer', request.url, error);
    return { error: -9 };
  }
}
