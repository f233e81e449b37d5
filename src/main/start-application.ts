import { join } from 'node:path';
import { app, crashReporter, dialog, Menu } from 'electron';
import { followDevices } from './devices/present-devices.ts';
import { startServices, stopServices } from './devices/device-services.ts';
import { firmwareUpdates } from './devices/firmware/firmware-updates.ts';
import { hangingLibraries } from './devices/firmware/hanging-libraries.ts';
import { focusHeartbeat } from './devices/focus-heartbeat.ts';
import { deviceEventEmitter } from './events/event-channels.ts';
import { listenToPage } from './page/page-channel.ts';
import { registerRequestHandlers } from './requests/request-handlers.ts';
import { startWindowBridge } from './page/page-notices.ts';
import { isLibraryRunning, untilFinished } from './support/before-quit.ts';
import { flushFiles } from './store/delayed-file.ts';
import { startPersistence } from './store/persist-state.ts';
import { startReplication } from './page/replicate-state.ts';
import { flushLogs, log, openLogs } from './support/log.ts';
import { receivePageLog } from './page/page-log.ts';
import { appUpdater } from './update/app-updater.ts';
import { registerAppProtocol, registerPageScheme } from './window/app-scheme.ts';
import { registerWindowRequests, windowManager } from './window/window-manager.ts';

/** The drivers are only loaded after this delay, so that the page can start first. In milliseconds. */
const SERVICES_DELAY = 200;

const startTime = Date.now();
const timeSinceStart = (): number => Date.now() - startTime;

/**
 * Starts the program. The order matters: a second process must end before it touches anything that the first one uses.
 */
export function startApplication(): void {
  // Without this, Windows searches the current folder first for programs such as `powershell`. That could be the folder
  // for downloads.
  process.env.NoDefaultCurrentDirectoryInExePath = '1';
  openLogs(app.getPath('logs'));
  crashReporter.start({ uploadToServer: false });
  logUncaughtErrors();
  if (!app.requestSingleInstanceLock()) {
    log.info('Another instance is already running, quitting...');
    app.quit();
    return;
  }
  log.info('Velkora Connect starting...');
  registerPageScheme();
  Menu.setApplicationMenu(null);
  startPersistence(join(app.getPath('userData'), 'state.json'));
  startReplication();
  focusHeartbeat.start();
  startWindowBridge();
  followDevices();
  listenToPage();
  receivePageLog();
  registerRequestHandlers();
  registerWindowRequests();
  handleAppEvents();
  void app.whenReady().then(openFirstWindow);
  log.info(`Velkora Connect initialized successfully in ${timeSinceStart()}ms`);
}

/** Logs errors that nothing has caught, instead of letting them end the program. */
function logUncaughtErrors(): void {
  process.on('uncaughtException', (error: unknown) => {
    log.error('uncaughtException', (error as Error | undefined)?.stack ?? JSON.stringify(error));
    flushLogs();
  });
  process.on('unhandledRejection', (reason, promise) => log.error('unhandledRejection', reason, promise));
}

/** Waits for all that must not be interrupted by the end of the program. Call when the window has been closed. */
async function finishWork(): Promise<void> {
  // An update can have begun while the window was closing, and the last one may still be cleaning up.
  await firmwareUpdates.finish();
  // This process has no window left to show when the player starts the program again, so a second process may now run.
  // But while a native library hangs at a drive, a second process must not flash that drive, too.
  if (!hangingLibraries.size) app.releaseSingleInstanceLock();
  // The controllers must still receive the last commands of their drivers, such as to stop their motors.
  await untilFinished();
}

function handleAppEvents(): void {
  let isFinished = false;
  app.on('second-instance', (_event, commandLine, workingDirectory) => {
    log.info('second-instance:', commandLine, workingDirectory);
    windowManager.showWindow();
  });
  app.on('window-all-closed', () => {
    log.info('All windows closed, quitting app...');
    app.quit();
  });
  app.on('before-quit', () => log.info('App is about to quit...'));
  app.on('will-quit', (event) => {
    log.info('App will quit, cleaning up...');
    appUpdater.stop();
    flushFiles();
    if (isFinished) return;
    event.preventDefault();
    void finishWork().finally(() => {
      isFinished = true;
      // Electron ignores `quit` until this event has ended.
      setImmediate(() => app.quit());
    });
  });
  app.on('quit', () => {
    if (!isLibraryRunning()) return;
    // A hanging library would keep the process alive, so it is killed. Some files are written on `exit`, which a killed
    // process doesn't emit by itself.
    log.warn('ends without a library that has not returned');
    process.emit('exit', 0);
    process.kill(process.pid, 'SIGKILL');
  });
}

async function openFirstWindow(): Promise<void> {
  log.info(`App ready in ${timeSinceStart()}ms, creating window...`);
  registerAppProtocol();
  app.on('activate', () => {
    if (windowManager.getWindow()) return;
    log.info('Activating app, creating window...');
    void createMainWindow();
  });
  await createMainWindow();
}

async function createMainWindow(): Promise<void> {
  log.info('Creating main window...');
  const startedAt = Date.now();
  try {
    await windowManager.createWindow(stopControllers);
    setTimeout(startControllers, SERVICES_DELAY);
    appUpdater.start();
    log.info(
      `Main window created successfully in ${Date.now() - startedAt}ms (total: ${timeSinceStart()}ms)`,
    );
  } catch (error) {
    log.error('Failed to create main window:', error);
    dialog.showErrorBox('启动失败', '无法创建主窗口，请重新启动应用。');
    // If this process stayed without a window, the next start would find it running, and would open none either.
    app.quit();
  }
}

async function startControllers(): Promise<void> {
  const { controllerServices } = await import('./controller-services.ts');
  // The window can have been closed in the meantime.
  if (windowManager.getWindow()) startServices(controllerServices);
}

/** Ends the drivers before the services, since the drivers' last commands still need the connections. */
function stopControllers(): void {
  deviceEventEmitter.emit('destroy');
  stopServices();
}
