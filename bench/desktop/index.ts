import { EventEmitter } from 'node:events';
import type { CrashReporter, Menu as ElectronMenu } from 'electron';
import { app } from './app.ts';

// These exports replace the package `electron` for the program.
export { app };
export { BrowserWindow } from './browser-window.ts';
export { clipboard } from './clipboard.ts';
export { dialog } from './dialog.ts';
export { net, session } from './net.ts';
export { protocol } from './protocol.ts';
export { screen } from './screen.ts';
export { shell } from './shell.ts';
export { ipcMain } from './web-contents.ts';

/** Writes Node's diagnostic reports instead of crash dumps. */
export const crashReporter: Pick<CrashReporter, 'start'> = {
  start() {
    process.report.directory = app.getPath('crashDumps');
    process.report.reportOnFatalError = true;
  },
};

/** The program has its own updater, and only emits an event here before it quits for an update. */
export const autoUpdater = new EventEmitter();

/** The program's windows have no menu bar. */
export const Menu: Pick<typeof ElectronMenu, 'setApplicationMenu'> = { setApplicationMenu: () => undefined };
