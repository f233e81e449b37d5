import type { WebContents } from 'electron';
import { log } from '../support/log.ts';
import { PAGE_ORIGIN } from '../page/page-address.ts';

const isPicture = (url: string): boolean => url.startsWith(`${PAGE_ORIGIN}/`) && /\.svg($|[?#])/i.test(url);

let requestDiagnosticsBound = false;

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

/** A picture that does not come leaves a hole in the page and no other trace. */
function logMissingPictures({ session }: WebContents): void {
  session.webRequest.onErrorOccurred(({ url, method, error, fromCache, resourceType, webContentsId }) => {
    if (!isPicture(url)) return;
    const failure = { url, method, error, fromCache, resourceType, webContentsId };
    log.error('[webRequest] svg-request-failed', failure);
  });
  session.webRequest.onCompleted(({ url, method, statusCode, fromCache, resourceType, webContentsId }) => {
    if (statusCode < 400 || !isPicture(url)) return;
    const answer = { url, method, statusCode, fromCache, resourceType, webContentsId };
    log.error('[webRequest] svg-request-completed-with-error', answer);
  });
}
