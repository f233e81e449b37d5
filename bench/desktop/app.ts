import { EventEmitter, once } from 'node:events';
import { join } from 'node:path';
import type { App, GPUFeatureStatus } from 'electron';
import { BrowserWindow } from './browser-window.ts';
import { PreventableEvent } from './preventable-event.ts';
import { releaseLock, takeLock, whenAnnounced } from './single-instance.ts';
import { system } from './system.ts';

/** The members of Electron's `app` that the program uses. */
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

/** Replaces Electron's `app`: starts and ends the program, with the same events in the same order. */
class BenchApp extends EventEmitter implements Pick<App, ProvidedMember> {
  readonly #ready = once(this, 'ready');
  /** True from `quit` until the program has ended, or has refused to. */
  #isQuitting = false;

  /** As in Electron, the program quits when its window has closed, unless it listens to "window-all-closed". */
  constructor() {
    super();
    BrowserWindow.lifecycle.on('close-refused', () => {
      this.#isQuitting = false;
    });
    BrowserWindow.lifecycle.on('closed', () => {
      if (this.#isQuitting) return this.#endProgram();
      const hasListener = this.emit('window-all-closed');
      if (!hasListener) this.quit();
    });
  }

  /** Call this when all modules of the program have run. From then on, it can open windows. */
  start(): void {
    system.isReady = true;
    this.emit('ready', new PreventableEvent(), {});
  }

  async whenReady(): Promise<void> {
    await this.#ready;
  }

  /** Closes the program's window, and then ends the program. Listeners can prevent both. */
  quit(): void {
    if (this.#isQuitting) return;
    this.#isQuitting = !this.#isPrevented('before-quit');
    if (!this.#isQuitting) return;
    if (BrowserWindow.current) BrowserWindow.current.close();
    else this.#endProgram();
  }

  /** Only logs that the program wants to restart, as a new process would lose the simulated controllers. */
  relaunch = (): void => console.error('The program is to begin anew.');

  getPath(name: Parameters<App['getPath']>[0]): string {
    const folder = folders[name];
    if (!folder) throw new Error(`Failed to get '${name}' path`);
    return folder();
  }

  /** The path of the program's archive. The program only uses it to find the files beside the archive. */
  getAppPath = (): string => join(system.resources, 'app.asar');
  /** True, as only a packaged program updates itself. */
  readonly isPackaged = true;
  getName = (): string => system.manifest.name;
  getVersion = (): string => system.manifest.version;
  getLocale = (): string => system.locale;
  getGPUFeatureStatus = (): GPUFeatureStatus => system.gpu;

  /** Returns false if another process already runs the program with the same data. That process then gets an event. */
  requestSingleInstanceLock = (): boolean =>
    takeLock({ argv: process.argv, folder: process.cwd() }, ({ argv, folder }) =>
      this.emit('second-instance', new PreventableEvent(), argv, folder),
    );

  releaseSingleInstanceLock = releaseLock;

  /** Announces what is about to happen. Returns true if a listener of the program has prevented that. */
  #isPrevented(eventName: string): boolean {
    const event = new PreventableEvent();
    this.emit(eventName, event);
    return event.defaultPrevented;
  }

  /** Ends the process, unless a listener of the program prevents that. */
  #endProgram(): void {
    if (this.#isPrevented('will-quit')) {
      // Like Electron, this only cancels quitting after all pending promises have been handled.
      setImmediate(() => {
        this.#isQuitting = false;
      });
      return;
    }
    this.emit('quit', new PreventableEvent(), 0);
    // If another process already runs the program, this one first has to tell it that the user has started it again.
    void whenAnnounced().then(() => process.exit());
  }
}

export const app = new BenchApp();
