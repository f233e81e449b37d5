import { join, posix } from 'node:path';
import { PAGE_HOST, PAGE_SCHEME } from '../page/page-address.ts';

/** True when the path leaves its folder at any point, on systems where "\" separates folders, too. */
function climbsOut(path: string): boolean {
  let depth = 0;
  return path.split(/[\\/]/).some((part) => {
    if (part === '..') depth -= 1;
    else if (part !== '' && part !== '.') depth += 1;
    return depth < 0;
  });
}

/** The file that an address of the private scheme stands for. Throws when it may not be read. */
export function resolveBundlePath(requestUrl: string, folder: string): string {
  const { protocol, host, pathname } = new URL(requestUrl);
  if (protocol !== `${PAGE_SCHEME}:`) throw new Error(`Unsupported protocol: ${protocol}`);
  if (host !== PAGE_HOST) throw new Error(`Unsupported host: ${host}`);
  // Decoded first: an encoded slash or dot must count when the path is normalised.
  const path = posix.normalize(decodeURIComponent(pathname).replace(/^\/+/, ''));
  if (climbsOut(path)) throw new Error(`Blocked path traversal: ${pathname}`);
  if (path.includes('\0')) throw new Error(`Not a path: ${pathname}`);
  return join(folder, /^\.\/?$/.test(path) ? 'index.html' : path);
}
