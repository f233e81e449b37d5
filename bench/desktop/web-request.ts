import type { WebRequest } from 'electron';

/** Tells the program how a request of its page has ended. */
type Listener<Name extends 'onCompleted' | 'onErrorOccurred'> = Extract<
  Parameters<WebRequest[Name]>[0],
  (details: never) => void
>;
type Details = Parameters<Listener<'onErrorOccurred'>>[0];

let onCompleted: Listener<'onCompleted'> | undefined;
let onErrorOccurred: Listener<'onErrorOccurred'> | undefined;

/** Replaces Electron's `session`. As in Electron, each event only has the listener that was set last. */
export const session = {
  defaultSession: {
    webRequest: {
      onCompleted(listener: typeof onCompleted): void {
        onCompleted = listener;
      },
      onErrorOccurred(listener: typeof onErrorOccurred): void {
        onErrorOccurred = listener;
      },
    },
  },
};

let lastId = 0;

/** Tells the program how a request of its page has ended: with a status, or with an error such as ERR_FAILED. */
export function reportRequest(
  request: Pick<Details, 'url' | 'method' | 'referrer' | 'resourceType' | 'webContentsId'>,
  result: { status: number } | { error: string },
): void {
  const details = { ...request, id: ++lastId, fromCache: false, timestamp: Date.now() };
  if ('error' in result) return onErrorOccurred?.({ ...details, error: `net::${result.error}` });
  const { status } = result;
  onCompleted?.({ ...details, statusCode: status, statusLine: `HTTP/1.1 ${status}`, error: 'net::OK' });
}
