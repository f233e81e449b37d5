// The program loads its page from an address with its own scheme, such as app://bundle/index.html. The browser loads it
// from a local port, where / stands for that address. All other paths are the same.

/**
 * Converts the path of a browser's request into an address for the program, which must get dots and escapes unchanged.
 * If it has loaded app://bundle/index.html, /?a becomes app://bundle/index.html?a, and /b.png app://bundle/b.png.
 */
export function programAddress(loadedAddress: string, path: string): string {
  const [pageAddress = ''] = loadedAddress.split(/[?#]/);
  const isPage = /^\/(?:[?#]|$)/.test(path);
  if (isPage) return pageAddress + path.slice(1);
  const [schemeAndHost = ''] = /^[^/]*\/\/[^/]*/.exec(pageAddress) ?? [];
  return schemeAndHost + path;
}

/** Converts an address in the browser into the program's address. Those of other hosts stay the same. */
export const fromBrowserAddress = (loadedAddress: string, url: string): string => {
  const [, path] = /^http:\/\/(?:127\.0\.0\.1|localhost):\d+(\/.*)$/.exec(url) ?? [];
  return path ? programAddress(loadedAddress, path) : url;
};
