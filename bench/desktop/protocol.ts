import type { Protocol, ProtocolRequest, ProtocolResponse } from 'electron';
import { throwIfTooEarly, system } from './system.ts';

/** A function of the program that answers its page's requests for addresses with a certain scheme. */
type Handler = Parameters<Protocol['registerBufferProtocol']>[1];

/** A response, or a network error with its code and its name. */
export type Resource = { status: number; type: string; body: Buffer } | { code: number; error: string };

/** Chromium's names for network errors, by their codes. */
const UNKNOWN_SCHEME = -302;
const errorNames: Record<number, string> = {
  [-6]: 'ERR_FILE_NOT_FOUND',
  [-300]: 'ERR_INVALID_URL',
  [UNKNOWN_SCHEME]: 'ERR_UNKNOWN_URL_SCHEME',
};

const handlers = new Map<string, Handler>();

/** Replaces Electron's `protocol`, with which the program serves its page from a scheme of its own. */
export const protocol: Pick<Protocol, 'registerBufferProtocol' | 'registerSchemesAsPrivileged'> = {
  /** Only checks that the call isn't too late. On the local port, the page already has these privileges. */
  registerSchemesAsPrivileged() {
    if (system.isReady)
      throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready');
  },
  registerBufferProtocol(scheme, handler) {
    throwIfTooEarly('A protocol');
    if (handlers.has(scheme)) return false;
    handlers.set(scheme, handler);
    return true;
  },
};

/** Converts what a handler returns: the body alone, or an object in which almost everything is optional. */
function resourceFrom(response: Buffer | ProtocolResponse): Resource {
  if (Buffer.isBuffer(response)) return resourceFrom({ data: response });
  const { error, data, mimeType = 'text/html', charset, statusCode: status = 200 } = response;
  if (error) return { code: error, error: errorNames[error] ?? 'ERR_FAILED' };
  if (!Buffer.isBuffer(data)) throw new TypeError('A buffer is expected as data');
  return { status, type: charset ? `${mimeType}; charset=${charset}` : mimeType, body: data };
}

export async function fetchResource(request: ProtocolRequest): Promise<Resource> {
  const [scheme = ''] = request.url.split(':');
  const handler = handlers.get(scheme);
  if (!handler) return resourceFrom({ error: UNKNOWN_SCHEME });
  const response = await new Promise<Buffer | ProtocolResponse>((resolve) => handler(request, resolve));
  return resourceFrom(response);
}
