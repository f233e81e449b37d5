import type { WebRequest } from 'electron';

type Listener<Name extends 'onCompleted' | 'onErrorOccurred'> = Extract<
  Parameters<WebRequest[Name]>[0],
  (details: never) => void
>;
type Details = Parameters<Listener<'onErrorOccurred'>>[0];

let completed: Listener<'onCompleted'> | undefined;
let failed: Listener<'onErrorOccurred'> | undefined;

/** For each there is one listener; the next replaces it. */
export const session = {
  defaultSession: {
    webRequest: {
      onCompleted: (listener: typeof completed): void => void (completed = listener),
      onErrorOccurred: (listener: typeof failed): void => void (failed = listener),
    },
  },
};

let lastId = 0;

/** Tells the program how a request of its page ended. */
export function reportRequest(
  request: Pick<Details, 'url' | 'method' | 'referrer' | 'resourceType' | 'webContentsId'>,
  result: { status: number } | { error: string },
): void {
  const details = { ...request, id: ++lastId, fromCache: false, timestamp: Date.now() };
  if ('error' in result) return failed?.({ ...details, error: `net::${result.error}` });
  const { status } = result;
  completed?.({ ...details, statusCode: status, statusLine: `HTTP/1.1 ${status}`, error: 'net::OK' });
}
