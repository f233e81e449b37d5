import type { WebContents } from 'electron';
import { log } from '../support/log.ts';
import { PAGE_ORIGIN } from '../page/page-address.ts';

/** True for the addresses of the page's pictures. Nearly all of them are SVG files, so others are ignored. */
const isPictureOfPage = (url: string): boolean =>
  url.startsWith(`${PAGE_ORIGIN}/`) && /\.svg($|[?#])/i.test(url);

/** True once the listeners for missing pictures are added. */
let requestDiagnosticsBound = false;

/** Logs when the page can't be loaded, when it crashes, and when it lacks a picture. */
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
  // All windows share the session that reports missing pictures, so one listener is enough.
  if (!requestDiagnosticsBound) logMissingPictures(page);
  requestDiagnosticsBound = true;
}

/** Logs pictures that can't be loaded. The page only shows a gap for them, and reports no error. */
function logMissingPictures({ session }: WebContents): void {
  session.webRequest.onErrorOccurred(({ url, method, error, fromCache, resourceType, webContentsId }) => {
    if (!isPictureOfPage(url)) return;
    const failure = { url, method, error, fromCache, resourceType, webContentsId };
    log.error('[webRequest] svg-request-failed', failure);
  });
  session.webRequest.onCompleted(({ url, method, statusCode, fromCache, resourceType, webContentsId }) => {
    const isError = statusCode >= 400;
    if (!isError || !isPictureOfPage(url)) return;
    const failure = { url, method, statusCode, fromCache, resourceType, webContentsId };
    log.error('[webRequest] svg-request-completed-with-error', failure);
  });
}
