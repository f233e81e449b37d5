/** The network errors a page's request can end with here. */
const names: Record<number, string> = {
  [-2]: 'ERR_FAILED',
  [-3]: 'ERR_ABORTED',
  [-6]: 'ERR_FILE_NOT_FOUND',
  [-9]: 'ERR_UNEXPECTED',
  [-10]: 'ERR_ACCESS_DENIED',
  [-300]: 'ERR_INVALID_URL',
  [-301]: 'ERR_DISALLOWED_URL_SCHEME',
  [-302]: 'ERR_UNKNOWN_URL_SCHEME',
};

export const netErrorName = (code: number): string => names[code] ?? 'ERR_FAILED';

/** What loading a page fails with. */
export function loadError(code: number, url: string): Error {
  const name = netErrorName(code);
  return Object.assign(new Error(`${name} (${code}) loading '${url}'`), { code: name, errno: code, url });
}
