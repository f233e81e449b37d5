import type { WebContents } from 'electron';
import { log } from '../support/log.ts';
import { PAGE_ORIGIN } from '../page/page-address.ts';

const isSvgOfPage = (url: string): boolean => url.startsWith(`${PAGE_ORIGIN}/`) && /\.svg($|[?#])/i.test(url);

/** The listeners for requests belong to the session, which all windows share. So they are added only once. */
let requestDiagnosticsBound = false;

/** Logs when the page doesn't load, when its process ends, and when its pictures are missing. */
export function setupDiagnostics(page: WebContents): void {
  page.on(
    'did-fail-load',
    (_event, errorCode, errorDescription, validatedURL, isMainFrame, frameProcessId, frameRoutingId) =>
      log.error('[webContents] did-fail-load', {
        errorCode,
        errorDescription,
        validatedURL,
        isMainFrame,
        frameProcessId,
        frameRoutingId,
      }),
  );
  page.on('render-process-gone', (_event, details) =>
    log.error('[webContents] render-process-gone', details),
  );
  if (!requestDiagnosticsBound) logMissingPictures(page);
  requestDiagnosticsBound = true;
}

/** A picture that can't be loaded leaves a gap in the page, which nothing else reports. */
function logMissingPictures({ session }: WebContents): void {
  session.webRequest.onErrorOccurred(({ url, method, error, fromCache, resourceType, webContentsId }) => {
    if (!isSvgOfPage(url)) return;
    const failure = { url, method, error, fromCache, resourceType, webContentsId };
    log.error('[webRequest] svg-request-failed', failure);
  });
  session.webRequest.onCompleted(({ url, method, statusCode, fromCache, resourceType, webContentsId }) => {
    if (statusCode < 400 || !isSvgOfPage(url)) return;
    const failure = { url, method, statusCode, fromCache, resourceType, webContentsId };
    log.error('[webRequest] svg-request-completed-with-error', failure);
  });
}
