/** The address of the page. It has a URL scheme of its own, which `window/app-scheme.ts` serves. */
export const PAGE_SCHEME = 'app';
export const PAGE_HOST = 'bundle';
export const PAGE_ORIGIN = `${PAGE_SCHEME}://${PAGE_HOST}`;
export const PAGE_ADDRESS = `${PAGE_ORIGIN}/index.html`;
