import { join, posix } from 'node:path';
import { PAGE_HOST, PAGE_SCHEME } from '../page/page-address.ts';

/** True if a path leads out of its folder at any point, even if it leads back: `../a` or `a/../../folder/a`. */
function leavesFolder(path: string): boolean {
  let depth = 0;
  for (const part of path.split(/[\\/]/)) {
    if (part === '..') depth -= 1;
    else if (part !== '' && part !== '.') depth += 1;
    if (depth < 0) return true;
  }
  return false;
}

/** Returns the path of a file that the page requests. Throws if the URL isn't the page's own, or leaves the folder. */
export function resolveBundlePath(requestUrl: string, folder: string): string {
  const { protocol, host, pathname } = new URL(requestUrl);
  if (protocol !== `${PAGE_SCHEME}:`) throw new Error(`Unsupported protocol: ${protocol}`);
  if (host !== PAGE_HOST) throw new Error(`Unsupported host: ${host}`);
  // The path is decoded before it's normalised and checked, so that encoded slashes and dots can't slip through.
  const path = posix.normalize(decodeURIComponent(pathname).replace(/^\/+/, ''));
  if (leavesFolder(path)) throw new Error(`Blocked path traversal: ${pathname}`);
  if (path.includes('\0')) throw new Error(`Not a path: ${pathname}`);
  // The address of the folder itself, such as `app://bundle/`, stands for the page.
  const isFolderItself = /^\.\/?$/.test(path);
  return join(folder, isFolderItself ? 'index.html' : path);
}
