import { EventEmitter, once } from 'node:events';
import { join } from 'node:path';
import type { App, GPUFeatureStatus } from 'electron';
import { BrowserWindow } from './browser-window.ts';
import { PreventableEvent } from './preventable-event.ts';
import { releaseLock, takeLock, whenAnnounced } from './single-instance.ts';
import { system } from './system.ts';

type ProvidedMember =
  | 'getAppPath'
  | 'getGPUFeatureStatus'
  | 'getLocale'
  | 'getName'
  | 'getPath'
  | 'getVersion'
  | 'isPackaged'
  | 'quit'
  | 'relaunch'
  | 'releaseSingleInstanceLock'
  | 'requestSingleInstanceLock'
  | 'whenReady';

const folders: Partial<Record<Parameters<App['getPath']>[0], () => string>> = {
  exe: () => process.execPath,
  userData: () => system.userData,
  logs: () => join(system.userData, 'logs'),
  crashDumps: () => join(system.userData, 'Crashpad'),
};

/** The application's lifecycle, with events in the same order as Electron's. */
class BenchApp extends EventEmitter implements Pick<App, ProvidedMember> {
  readonly #ready = once(this, 'ready');
  #isQuitting = false;

  constructor() {
    super();
    BrowserWindow.lifecycle.on('close-refused', () => (this.#isQuitting = false));
    BrowserWindow.lifecycle.on('closed', () => {
      if (this.#isQuitting) this.#finish();
      else if (!this.emit('window-all-closed')) this.quit();
    });
  }

  /** Emits `ready`. Call when the program's own modules have run, as Electron waits for them, too. */
  start(): void {
    system.isReady = true;
    this.emit('ready', new PreventableEvent(), {});
  }

  async whenReady(): Promise<void> {
    await this.#ready;
  }

  quit(): void {
    if (this.#isQuitting) return;
    this.#isQuitting = this.#isAllowed('before-quit');
    if (!this.#isQuitting) return;
    if (BrowserWindow.current) BrowserWindow.current.close();
    else this.#finish();
  }

  /** Only logs the request. Restarting the process would lose the simulated controllers. */
  relaunch = (): void => console.error('The program is to begin anew.');

  getPath(name: Parameters<App['getPath']>[0]): string {
    const folder = folders[name];
    if (!folder) throw new Error(`Failed to get '${name}' path`);
    return folder();
  }

  /** The program only uses this path to find the files beside it. */
  getAppPath = (): string => join(system.resources, 'app.asar');
  /** The program only looks for newer releases, and installs them, if it is packaged. */
  readonly isPackaged = true;
  getName = (): string => system.manifest.name;
  getVersion = (): string => system.manifest.version;
  getLocale = (): string => system.locale;
  getGPUFeatureStatus = (): GPUFeatureStatus => system.gpu;

  requestSingleInstanceLock = (): boolean =>
    takeLock({ argv: process.argv, folder: process.cwd() }, ({ argv, folder }) =>
      this.emit('second-instance', new PreventableEvent(), argv, folder),
    );

  releaseSingleInstanceLock = releaseLock;

  #isAllowed(name: string): boolean {
    const event = new PreventableEvent();
    this.emit(name, event);
    return !event.defaultPrevented;
  }

  #finish(): void {
    // Electron, too, only cancels quitting after all pending promises have been handled.
    if (!this.#isAllowed('will-quit')) return void setImmediate(() => (this.#isQuitting = false));
    this.emit('quit', new PreventableEvent(), 0);
    void whenAnnounced().then(() => process.exit());
  }
}

export const app = new BenchApp();
