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

interface Handling {
  /** Without a level the request leaves no line. */
  level?: 'debug' | 'info';
  run(): unknown;
}

/** Requests that carry nothing. */
const handlers: { [Name in RequestName]?: Handling } = {
  DevToolsRequest: { level: 'info', run: () => windowManager.openDevTools() },
  LogFolderRequest: {
    level: 'info',
    run: () => shell.showItemInFolder(log.transports.file.getFile().path),
  },
  AppUpdateCheckRequest: { level: 'info', run: () => appUpdater.checkForUpdates() },
  AppUpdateInstallRequest: { level: 'info', run: () => appUpdater.downloadAndInstall() },
  QuitRequest: { level: 'info', run: () => app.quit() },
  HeartbeatRequest: { run: () => focusHeartbeat.setFocusStatus(true) },
  PauseHeartbeatRequest: { level: 'debug', run: () => windowManager.setKeepHeartbeat(true) },
  ResumeHeartbeatRequest: { level: 'debug', run: () => windowManager.setKeepHeartbeat(false) },
};

/** Asked to open a file's or a program's address, the system would start it. */
async function openLink(request: PayloadOf<'OpenLinkRequest'> | undefined): Promise<void> {
  const url = String(request?.url);
  const address = URL.canParse(url) ? new URL(url) : undefined;
  if (address && /^https?:$/.test(address.protocol)) await shell.openExternal(address.href);
  else log.warn('link not opened', url);
}

export function registerRequestHandlers(): void {
  registerDriverRequests();
  for (const [name, { level, run }] of Object.entries(handlers)) {
    onRequest(name as RequestName, () => {
      if (level) log[level](name);
      run();
    });
  }
  onRequest('OpenLinkRequest', openLink);
  onRequest('AppUpdateStateRequest', (_, page) => {
    appUpdater.sendStateTo(page);
    firmwareUpdates.tellAgain();
  });
  onRequest('ProfileRenameRequest', (request) => log.debug('ProfileRenameRequest', request));
  onQuestion('LogUploadRequest', uploadLogs);
  onQuestion('FirmwareNotesRequest', firmwareNotes);
  onQuestion('PictureFileRequest', choosePicture);
  onQuestion('ClipboardReadRequest', () => clipboard.readText());
  onQuestion('ClipboardWriteRequest', (text) => clipboard.writeText(text));
}
