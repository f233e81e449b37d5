import { EventEmitter, once } from 'node:events';
import { join } from 'node:path';
import type { App, GPUFeatureStatus } from 'electron';
import { BrowserWindow } from './browser-window.ts';
import { PreventableEvent } from './preventable-event.ts';
import { announced, releaseLock, takeLock } from './single-instance.ts';
import { system } from './system.ts';

type Provided =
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

/** The application's life, in the order of events that Electron keeps. */
class BenchApp extends EventEmitter implements Pick<App, Provided> {
  readonly #ready = once(this, 'ready');
  #isQuitting = false;

  constructor() {
    super();
    BrowserWindow.life.on('close-refused', () => (this.#isQuitting = false));
    BrowserWindow.life.on('closed', () => {
      if (this.#isQuitting) this.#finish();
      else if (!this.emit('window-all-closed')) this.quit();
    });
  }

  /** Called when the program's own modules have run; Electron waits for them too. */
  start(): void {
    system.isReady = true;
    this.emit('ready', new PreventableEvent(), {});
  }

  async whenReady(): Promise<void> {
    await this.#ready;
  }

  quit(): void {
    if (this.#isQuitting) return;
    this.#isQuitting = this.#allows('before-quit');
    if (!this.#isQuitting) return;
    if (BrowserWindow.current) BrowserWindow.current.close();
    else this.#finish();
  }

  /** Its controllers would be gone, so it only ends. */
  relaunch = (): void => console.error('The program is to begin anew.');

  getPath(name: Parameters<App['getPath']>[0]): string {
    const folder = folders[name];
    if (!folder) throw new Error(`Failed to get '${name}' path`);
    return folder();
  }

  /** The program only asks for it to find what lies beside. */
  getAppPath = (): string => join(system.resources, 'app.asar');
  /** So that it looks for newer releases, and installs them. */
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

  #allows(name: string): boolean {
    const event = new PreventableEvent();
    this.emit(name, event);
    return !event.defaultPrevented;
  }

  #finish(): void {
    // Electron only takes note of a refusal when all promises that are due have had their turn.
    if (!this.#allows('will-quit')) return void setImmediate(() => (this.#isQuitting = false));
    this.emit('quit', new PreventableEvent(), 0);
    void announced().then(() => process.exit());
  }
}

export const app = new BenchApp();
