import type { Protocol, ProtocolRequest, ProtocolResponse } from 'electron';
import { requireReady, system } from './system.ts';

type Handler = Parameters<Protocol['registerBufferProtocol']>[1];

/** The result of a page's request. A network error has a code and no response. */
export type Resource = { status: number; type: string; body: Buffer } | { code: number; error: string };

const errorNames: Record<number, string> = {
  [-6]: 'ERR_FILE_NOT_FOUND',
  [-300]: 'ERR_INVALID_URL',
  [-302]: 'ERR_UNKNOWN_URL_SCHEME',
};

const handlers = new Map<string, Handler>();

export const protocol: Pick<Protocol, 'registerBufferProtocol' | 'registerSchemesAsPrivileged'> = {
  /** Only checks the time of the call. The local port that serves the page already has the privileges. */
  registerSchemesAsPrivileged() {
    if (system.isReady)
      throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready');
  },
  registerBufferProtocol(scheme, handler) {
    requireReady('A protocol');
    if (handlers.has(scheme)) return false;
    handlers.set(scheme, handler);
    return true;
  },
};

function resourceFrom(response: Buffer | ProtocolResponse): Resource {
  if (Buffer.isBuffer(response)) return resourceFrom({ data: response });
  const { error, data, mimeType = 'text/html', charset, statusCode: status = 200 } = response;
  if (error) return { code: error, error: errorNames[error] ?? 'ERR_FAILED' };
  if (!Buffer.isBuffer(data)) throw new TypeError('A buffer is expected as data');
  return { status, type: charset ? `${mimeType}; charset=${charset}` : mimeType, body: data };
}

/**
 * Requests a resource from the program's protocol handler. The address is exactly as the page wrote it, with all dots
 * and escapes.
 */
export async function fetchResource(request: ProtocolRequest): Promise<Resource> {
  const handler = handlers.get(request.url.slice(0, request.url.indexOf(':')));
  if (!handler) return resourceFrom({ error: -302 });
  return resourceFrom(await new Promise<Buffer | ProtocolResponse>((resolve) => handler(request, resolve)));
}
