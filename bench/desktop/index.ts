import { EventEmitter } from 'node:events';
import type { CrashReporter, Menu as ElectronMenu } from 'electron';
import { app } from './app.ts';

export { app };
export { BrowserWindow } from './browser-window.ts';
export { clipboard } from './clipboard.ts';
export { dialog } from './dialog.ts';
export { net, session } from './net.ts';
export { protocol } from './protocol.ts';
export { screen } from './screen.ts';
export { shell } from './shell.ts';
export { ipcMain } from './web-contents.ts';

/** Node's own reports take the place of crash dumps. They stay on this machine. */
export const crashReporter: Pick<CrashReporter, 'start'> = {
  start() {
    process.report.directory = app.getPath('crashDumps');
    process.report.reportOnFatalError = true;
  },
};

/** The program brings its own, which tells this one that it ends the program. */
export const autoUpdater = new EventEmitter();

/** Windows without a frame have no bar for a menu. */
export const Menu: Pick<typeof ElectronMenu, 'setApplicationMenu'> = { setApplicationMenu: () => undefined };
