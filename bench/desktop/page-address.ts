/**
 * The browser has the page at a port of this machine, the program under its own scheme. The port's root is the
 * page that the program loaded, and nothing else of a path is touched: dots and escapes reach the program.
 */
export function programAddress(loaded: string, path: string): string {
  const [page = ''] = loaded.split(/[?#]/);
  const isRoot = /^\/(?:[?#]|$)/.test(path);
  return isRoot ? page + path.slice(1) : page.replace(/^([^/]*\/\/[^/]*).*$/, '$1') + path;
}

/** Addresses of other origins are the same on both sides. */
export const fromBrowser = (loaded: string, url: string): string => {
  const [, path] = /^http:\/\/(?:127\.0\.0\.1|localhost):\d+(\/.*)$/.exec(url) ?? [];
  return path ? programAddress(loaded, path) : url;
};
