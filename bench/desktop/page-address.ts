/**
 * Converts the path of a browser's request into an address under the program's own scheme. The browser loads the page
 * from a local port, whose root path stands for the page that the program has loaded. All other paths are kept as they
 * are: dots and escapes must reach the program.
 */
export function programAddress(loadedAddress: string, path: string): string {
  const [page = ''] = loadedAddress.split(/[?#]/);
  const isRoot = /^\/(?:[?#]|$)/.test(path);
  return isRoot ? page + path.slice(1) : page.replace(/^([^/]*\/\/[^/]*).*$/, '$1') + path;
}

/** Converts an address in the browser into the one that the program knows. Those of other origins are the same. */
export const fromBrowserAddress = (loadedAddress: string, url: string): string => {
  const [, path] = /^http:\/\/(?:127\.0\.0\.1|localhost):\d+(\/.*)$/.exec(url) ?? [];
  return path ? programAddress(loadedAddress, path) : url;
};
