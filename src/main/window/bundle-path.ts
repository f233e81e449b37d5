import { join, posix } from 'node:path';
import { PAGE_HOST, PAGE_SCHEME } from '../page/page-address.ts';

/** True if the path leads out of its folder at any point, even if it comes back. Both "/" and "\" separate folders. */
function leavesFolder(path: string): boolean {
  let depth = 0;
  return path.split(/[\\/]/).some((part) => {
    if (part === '..') depth -= 1;
    else if (part !== '' && part !== '.') depth += 1;
    return depth < 0;
  });
}

/** The path of the file that the page requests by this URL. Throws if the file is outside the folder. */
export function resolveBundlePath(requestUrl: string, folder: string): string {
  const { protocol, host, pathname } = new URL(requestUrl);
  if (protocol !== `${PAGE_SCHEME}:`) throw new Error(`Unsupported protocol: ${protocol}`);
  if (host !== PAGE_HOST) throw new Error(`Unsupported host: ${host}`);
  // The path is decoded before it is normalised, so that encoded slashes and dots count, too.
  const path = posix.normalize(decodeURIComponent(pathname).replace(/^\/+/, ''));
  if (leavesFolder(path)) throw new Error(`Blocked path traversal: ${pathname}`);
  if (path.includes('\0')) throw new Error(`Not a path: ${pathname}`);
  const isFolderItself = /^\.\/?$/.test(path);
  return join(folder, isFolderItself ? 'index.html' : path);
}
