import { readFile } from 'node:fs';
import { extname } from 'node:path';
import { promisify } from 'node:util';
import { protocol, type ProtocolResponse } from 'electron';
import { log } from '../support/log.ts';
import { resolveBundlePath } from './bundle-path.ts';
import { PAGE_SCHEME } from '../page/page-address.ts';

/** Reads a file. When the page loads many small files at once, this is faster than `readFile` of `node:fs/promises`. */
const readFileAsync = promisify(readFile);

/** The codes with which Chromium reports network errors. */
const INVALID_URL = -300;
const FILE_NOT_FOUND = -6;
const OTHER_FAILURE = -2;

const MIME_TYPES: Record<string, string> = {
  '.aac': 'audio/aac',
  '.css': 'text/css',
  '.eot': 'application/vnd.ms-fontobject',
  '.gif': 'image/gif',
  '.html': 'text/html',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.ogg': 'audio/ogg',
  '.otf': 'font/otf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

function typeOfFile(file: string): Pick<ProtocolResponse, 'mimeType' | 'charset'> {
  const mimeType = MIME_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
  const isText = mimeType === 'application/json' || mimeType.startsWith('text/');
  return isText ? { mimeType, charset: 'utf-8' } : { mimeType };
}

/** Returns the contents of a file, or an error code. `requestUrl` is only for the log. */
async function readBundleFile(requestUrl: string, filePath: string): Promise<ProtocolResponse> {
  try {
    const data = await readFileAsync(filePath);
    return { data, ...typeOfFile(filePath) };
  } catch (error) {
    const isMissing = ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');
    if (!isMissing) {
      log.error('[appProtocol] Failed to read file', { requestUrl, filePath, error });
      return { error: OTHER_FAILURE };
    }
    // The developer tools request source maps, which a release doesn't contain.
    if (!filePath.endsWith('.map')) log.error('[appProtocol] Resource not found', { requestUrl, filePath });
    return { error: FILE_NOT_FOUND };
  }
}

/** Answers a request of the page for one of its own files, which are in `folder`. Never rejects. */
export async function answerFileRequest(requestUrl: string, folder: string): Promise<ProtocolResponse> {
  let filePath: string;
  try {
    filePath = resolveBundlePath(requestUrl, folder);
  } catch (error) {
    log.error('[appProtocol] Failed to resolve resource', { requestUrl, error: String(error) });
    return { error: INVALID_URL };
  }
  return readBundleFile(requestUrl, filePath);
}

/** Makes `app://` addresses work like those of `https`. Call this before Electron's `ready` event. */
export const registerAppScheme = (): void =>
  protocol.registerSchemesAsPrivileged([
    { scheme: PAGE_SCHEME, privileges: { standard: true, secure: true, supportFetchAPI: true } },
  ]);

/**
 * Serves the page's files at `app://` addresses. Call this after Electron's `ready` event. A build puts the files into
 * the folder with the code of the main side.
 */
export function registerAppProtocol(): void {
  protocol.registerBufferProtocol(PAGE_SCHEME, ({ url }, respond) => {
    void answerFileRequest(url, import.meta.dirname).then(respond);
  });
  log.info('[appProtocol] Registered app://bundle protocol using Buffer');
}
