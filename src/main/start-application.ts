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
import { isHeldUp, untilFinished } from './support/before-quit.ts';
import { flushFiles } from './store/delayed-file.ts';
import { startPersistence } from './store/persist-state.ts';
import { startReplication } from './page/replicate-state.ts';
import { flushLogs, log, openLogs } from './support/log.ts';
import { receivePageLog } from './page/page-log.ts';
import { appUpdater } from './update/app-updater.ts';
import { registerAppProtocol, registerPageScheme } from './window/app-scheme.ts';
import { registerWindowRequests, windowManager } from './window/window-manager.ts';

/** The page's own start comes first. */
const SERVICES_DELAY = 200;

const startTime = Date.now();
const sinceStart = (): number => Date.now() - startTime;

/** The whole start, in its order. A second process ends before it touches anything that the first one uses. */
export function startApplication(): void {
  // Else Windows looks for programs such as `powershell` first where this one was begun, perhaps among downloads.
  process.env.NoDefaultCurrentDirectoryInExePath = '1';
  openLogs(app.getPath('logs'));
  crashReporter.start({ uploadToServer: false });
  logStrayErrors();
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
  log.info(`Velkora Connect initialized successfully in ${sinceStart()}ms`);
}

/** An error in one handler must not end the program. */
function logStrayErrors(): void {
  process.on('uncaughtException', (error: unknown) => {
    log.error('uncaughtException', (error as Error | undefined)?.stack ?? JSON.stringify(error));
    flushLogs();
  });
  process.on('unhandledRejection', (reason, promise) => log.error('unhandledRejection', reason, promise));
}

/** Once the window has gone, nobody sees any of this. */
async function finish(): Promise<void> {
  // A drive can have been found while the window closed, and the last one's script may still clear up.
  await firmwareUpdates.finish();
  // From here on the program can be started again, and would not hear of it. But beside a library that hangs at a
  // drive, a new start must bring that no firmware.
  if (!hangingLibraries.size) app.releaseSingleInstanceLock();
  // The drivers have just told their controllers to stop the motors.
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
    void finish().finally(() => {
      isFinished = true;
      // Until this event is over, Electron counts as quitting already, and would not hear of it.
      setImmediate(() => app.quit());
    });
  });
  app.on('quit', () => {
    if (!isHeldUp()) return;
    log.warn('ends without a library that has not returned');
    // Some files are written then, which being killed would leave out.
    process.emit('exit', 0);
    process.kill(process.pid, 'SIGKILL');
  });
}

async function openFirstWindow(): Promise<void> {
  log.info(`App ready in ${sinceStart()}ms, creating window...`);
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
  const begin = Date.now();
  try {
    await windowManager.createWindow(stopControllers);
    setTimeout(startControllers, SERVICES_DELAY);
    appUpdater.start();
    log.info(`Main window created successfully in ${Date.now() - begin}ms (total: ${sinceStart()}ms)`);
  } catch (error) {
    log.error('Failed to create main window:', error);
    dialog.showErrorBox('启动失败', '无法创建主窗口，请重新启动应用。');
    // What is left of it would keep the next start from opening a window.
    app.quit();
  }
}

async function startControllers(): Promise<void> {
  const { controllerServices } = await import('./controller-services.ts');
  if (windowManager.getWindow()) startServices(controllerServices);
}

/** Drivers have a last word for their controllers, so they go before the services close the way there. */
function stopControllers(): void {
  deviceEventEmitter.emit('destroy');
  stopServices();
}
