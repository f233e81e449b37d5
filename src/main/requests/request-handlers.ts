import { app, clipboard, shell } from 'electron';
import type { PayloadOf, RequestName } from '#common/messages.ts';
import { firmwareNotes } from '../devices/firmware/firmware-notes.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { focusHeartbeat } from '../devices/focus-heartbeat.ts';
import { log } from '../support/log.ts';
import { windowManager } from '../window/window-manager.ts';
import { choosePicture } from './choose-picture.ts';
import { registerDriverRequests } from './driver-requests.ts';
import { onQuestion, onRequest } from '../page/page-channel.ts';
import { uploadLogs } from '../support/log-upload.ts';
import { appUpdater } from '../update/app-updater.ts';

interface RequestHandler {
  /** The level at which the log shows the request. Requests without one aren't logged. */
  logLevel?: 'debug' | 'info';
  run: () => unknown;
}

/** The handlers of requests that have no payload. */
const handlers: { [Name in RequestName]?: RequestHandler } = {
  DevToolsRequest: { logLevel: 'info', run: () => windowManager.openDevTools() },
  LogFolderRequest: {
    logLevel: 'info',
    run: () => shell.showItemInFolder(log.transports.file.getFile().path),
  },
  AppUpdateCheckRequest: { logLevel: 'info', run: () => appUpdater.checkForUpdates() },
  AppUpdateInstallRequest: { logLevel: 'info', run: () => appUpdater.downloadAndInstall() },
  QuitRequest: { logLevel: 'info', run: () => app.quit() },
  HeartbeatRequest: { run: () => focusHeartbeat.setFocusStatus(true) },
  PauseHeartbeatRequest: { logLevel: 'debug', run: () => windowManager.setKeepHeartbeat(true) },
  ResumeHeartbeatRequest: { logLevel: 'debug', run: () => windowManager.setKeepHeartbeat(false) },
};

/**
 * Opens a web page in the player's browser. Other addresses are refused: with the path of a program, the system would
 * start it.
 */
async function openLink(request: PayloadOf<'OpenLinkRequest'> | undefined): Promise<void> {
  const url = String(request?.url);
  const address = URL.canParse(url) ? new URL(url) : undefined;
  if (address && /^https?:$/.test(address.protocol)) await shell.openExternal(address.href);
  else log.warn('link not opened', url);
}

/** Sets the handlers of the page's requests. Call once. */
export function registerRequestHandlers(): void {
  registerDriverRequests();
  for (const [name, { logLevel, run }] of Object.entries(handlers)) {
    onRequest(name as RequestName, () => {
      if (logLevel) log[logLevel](name);
      run();
    });
  }
  onRequest('OpenLinkRequest', openLink);
  // A page sends this request once it's loaded, and then also needs to know about a running firmware update.
  onRequest('AppUpdateStateRequest', (_, page) => {
    appUpdater.sendStateTo(page);
    firmwareUpdates.announceRunning();
  });
  // This request is only logged: to rename a profile, the page saves its section `ProfileName`.
  onRequest('ProfileRenameRequest', (request) => log.debug('ProfileRenameRequest', request));
  // The page waits for the replies to these requests.
  onQuestion('LogUploadRequest', uploadLogs);
  onQuestion('FirmwareNotesRequest', firmwareNotes);
  onQuestion('PictureFileRequest', choosePicture);
  onQuestion('ClipboardReadRequest', () => clipboard.readText());
  onQuestion('ClipboardWriteRequest', (text) => clipboard.writeText(text));
}
