import type { Protocol, ProtocolRequest, ProtocolResponse } from 'electron';
import { demandReady, system } from './system.ts';

type Handler = Parameters<Protocol['registerBufferProtocol']>[1];

/** What a page gets. A network error ends its request without an answer. */
export type Resource = { status: number; type: string; body: Buffer } | { code: number; error: string };

const errorNames: Record<number, string> = {
  [-6]: 'ERR_FILE_NOT_FOUND',
  [-300]: 'ERR_INVALID_URL',
  [-302]: 'ERR_UNKNOWN_URL_SCHEME',
};

const handlers = new Map<string, Handler>();

export const protocol: Pick<Protocol, 'registerBufferProtocol' | 'registerSchemesAsPrivileged'> = {
  /** The page's own port already has all that these privileges give. */
  registerSchemesAsPrivileged() {
    if (system.isReady)
      throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready');
  },
  registerBufferProtocol(scheme, handler) {
    demandReady('A protocol');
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

/** Asks the program for what its page requests. The address is as the page wrote it, with all dots and escapes. */
export async function fetchResource(request: ProtocolRequest): Promise<Resource> {
  const handler = handlers.get(request.url.slice(0, request.url.indexOf(':')));
  if (!handler) return resourceFrom({ error: -302 });
  return resourceFrom(await new Promise<Buffer | ProtocolResponse>((resolve) => handler(request, resolve)));
}
