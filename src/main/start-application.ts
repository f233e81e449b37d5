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
import { forwardEventsToPage } from './page/page-notices.ts';
import { isLibraryRunning, untilWorkFinished } from './support/before-quit.ts';
import { flushFiles } from './store/delayed-file.ts';
import { startPersistence } from './store/persist-state.ts';
import { startReplication } from './page/replicate-state.ts';
import { flushLogs, log, openLogs } from './support/log.ts';
import { receivePageLog } from './page/page-log.ts';
import { appUpdater } from './update/app-updater.ts';
import { registerAppProtocol, registerAppScheme } from './window/app-scheme.ts';
import { registerWindowRequests, windowManager } from './window/window-manager.ts';

/** In milliseconds. The drivers are loaded this long after the page, so that they don't slow down its start. */
const SERVICES_DELAY = 200;

const startTime = Date.now();
const timeSinceStart = (): number => Date.now() - startTime;

/** Starts the program. If it's running already, this second process ends, and the first one shows its window. */
export function startApplication(): void {
  // Keeps Windows from looking for programs such as `powershell` in the current folder first. This can be the download
  // folder, where any file could have such a name.
  process.env.NoDefaultCurrentDirectoryInExePath = '1';
  openLogs(app.getPath('logs'));
  crashReporter.start({ uploadToServer: false });
  logUncaughtErrors();
  const isFirstProcess = app.requestSingleInstanceLock();
  if (!isFirstProcess) {
    log.info('Another instance is already running, quitting...');
    app.quit();
    return;
  }
  // From here on, the program can use what two processes must not share, such as the state file.
  log.info('Velkora Connect starting...');
  registerAppScheme();
  Menu.setApplicationMenu(null);
  // `startPersistence` loads the saved state, so it has to come before everything that uses the state.
  startPersistence(join(app.getPath('userData'), 'state.json'));
  focusHeartbeat.start();
  // The next calls add listeners, so they have to come before the page and the drivers cause any events.
  startReplication();
  forwardEventsToPage();
  followDevices();
  listenToPage();
  receivePageLog();
  registerRequestHandlers();
  registerWindowRequests();
  handleAppEvents();
  void app.whenReady().then(openFirstWindow);
  log.info(`Velkora Connect initialized successfully in ${timeSinceStart()}ms`);
}

/** Logs errors that nothing else has caught. The listeners also keep the program running after such an error. */
function logUncaughtErrors(): void {
  process.on('uncaughtException', (error: unknown) => {
    log.error('uncaughtException', (error as Error | undefined)?.stack ?? JSON.stringify(error));
    // If the program crashes soon afterwards, the error must already be in the log file.
    flushLogs();
  });
  process.on('unhandledRejection', (reason, promise) => log.error('unhandledRejection', reason, promise));
}

/** Called when the window has been closed. Resolves when the program may end. */
async function finishWork(): Promise<void> {
  // A firmware update can have begun while the window was closing.
  await firmwareUpdates.finish();
  // From now on, the player can start the program again, in a new process. But while a native library hangs at a drive,
  // another process must not flash the same drive.
  if (!hangingLibraries.size) app.releaseSingleInstanceLock();
  // The controllers still have to receive commands, such as those that stop their motors.
  await untilWorkFinished();
}

function handleAppEvents(): void {
  app.on('second-instance', (_event, commandLine, workingDirectory) => {
    log.info('second-instance:', commandLine, workingDirectory);
    windowManager.showWindow();
  });
  app.on('window-all-closed', () => {
    log.info('All windows closed, quitting app...');
    app.quit();
  });
  app.on('before-quit', () => log.info('App is about to quit...'));
  app.on('will-quit', quitWhenWorkIsFinished);
  app.on('quit', killProcessIfLibraryHangs);
}

let isWorkFinished = false;

/**
 * Called twice: first to delay the end of the program until `finishWork` has ended, and then to let the program end.
 */
function quitWhenWorkIsFinished(event: { preventDefault(): void }): void {
  log.info('App will quit, cleaning up...');
  appUpdater.stop();
  // The files have to be written in both calls, as `finishWork` may change the state.
  flushFiles();
  if (isWorkFinished) return;
  event.preventDefault();
  void finishWork().finally(() => {
    isWorkFinished = true;
    // Electron ignores calls of `quit` until it has handled this event.
    setImmediate(() => app.quit());
  });
}

/** Kills this process if a native library hangs. Otherwise, the process would stay alive after the program's end. */
function killProcessIfLibraryHangs(): void {
  if (!isLibraryRunning()) return;
  log.warn('ends without a library that has not returned');
  // A killed process doesn't emit `exit`, the event at which some files are written.
  process.emit('exit', 0);
  process.kill(process.pid, 'SIGKILL');
}

/** Opens the window for the first time. Call when Electron is ready. */
async function openFirstWindow(): Promise<void> {
  log.info(`App ready in ${timeSinceStart()}ms, creating window...`);
  registerAppProtocol();
  // Only macOS has this event. It asks for a window, for example when the player clicks the program's icon.
  app.on('activate', () => {
    if (windowManager.getWindow()) return;
    log.info('Activating app, creating window...');
    void createMainWindow();
  });
  await createMainWindow();
}

/** Opens the window, and then starts the search for controllers and updates. Without a window, the program ends. */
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
    // In English: "Start failed. The main window can't be created. Please start the program again."
    dialog.showErrorBox('启动失败', '无法创建主窗口，请重新启动应用。');
    // Without a window, this process must not go on: another start of the program would only ask it to show its window.
    app.quit();
  }
}

/** Loads the drivers, and starts the services that find controllers. */
async function startControllers(): Promise<void> {
  const { controllerServices } = await import('./controller-services.ts');
  // The player may have closed the window while the drivers were loaded.
  if (windowManager.getWindow()) startServices(controllerServices);
}

/** Ends the drivers and then the services, as the last commands of the drivers still need the connections. */
function stopControllers(): void {
  deviceEventEmitter.emit('destroy');
  stopServices();
}
