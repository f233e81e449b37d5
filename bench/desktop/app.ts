import { EventEmitter } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { App, GPUFeatureStatus } from 'electron';
import { openWindows } from './open-windows.ts';
import { PreventableEvent } from './preventable-event.ts';
import { setup } from './setup.ts';
import { announced, holdsLock, releaseLock, takeLock } from './single-instance.ts';

type Provided =
  | 'exit'
  | 'getAppPath'
  | 'getGPUFeatureStatus'
  | 'getLocale'
  | 'getName'
  | 'getPath'
  | 'getPreferredSystemLanguages'
  | 'getSystemLocale'
  | 'getVersion'
  | 'hasSingleInstanceLock'
  | 'isPackaged'
  | 'isReady'
  | 'quit'
  | 'releaseSingleInstanceLock'
  | 'requestSingleInstanceLock'
  | 'whenReady';

interface Manifest {
  name: string;
  productName?: string;
  version: string;
}

function projectFolder(start: string): string {
  const isTop = existsSync(join(start, 'package.json')) || dirname(start) === start;
  return isTop ? start : projectFolder(dirname(start));
}

const folders: Partial<Record<Parameters<App['getPath']>[0], () => string>> = {
  home: homedir,
  temp: tmpdir,
  exe: () => process.execPath,
  appData: () => dirname(setup.userData),
  userData: () => setup.userData,
  sessionData: () => setup.userData,
  logs: () => join(setup.userData, 'logs'),
  crashDumps: () => join(setup.userData, 'Crashpad'),
  desktop: () => join(homedir(), 'Desktop'),
  documents: () => join(homedir(), 'Documents'),
  downloads: () => join(homedir(), 'Downloads'),
};

/** The application's life, in the order of events that Electron keeps. */
class BenchApp extends EventEmitter implements Pick<App, Provided> {
  readonly isPackaged = false;
  gpuFeatureStatus = { gpu_compositing: 'disabled_software', webgl: 'disabled_off' } as GPUFeatureStatus;
  readonly #ready = new Promise<void>((resolve) => this.once('ready', () => resolve()));
  #isReady = false;
  #isQuitting = false;
  #isExiting = false;
  #isShutDown = false;
  #exitCode = 0;

  constructor() {
    super();
    openWindows.on('close-refused', () => (this.#isQuitting = false));
    openWindows.on('all-closed', () => this.#onAllClosed());
  }

  /** Called when the program's own modules have run; Electron waits for them too. */
  start(): void {
    this.#isReady = true;
    this.emit('ready', new PreventableEvent(), {});
    if (this.#isShutDown) this.#end();
  }

  isReady = (): boolean => this.#isReady;
  whenReady = (): Promise<void> => this.#ready;

  quit(): void {
    if (this.#isQuitting) return;
    this.#isQuitting = this.#allows('before-quit');
    if (!this.#isQuitting) return;
    if (openWindows.all.length === 0) this.#finish();
    for (const window of openWindows.all) window.close();
  }

  exit(exitCode = 0): void {
    this.#isQuitting = this.#isExiting = true;
    this.#exitCode = exitCode;
    if (openWindows.all.length === 0) this.#shutDown();
    for (const window of openWindows.all) window.destroy();
  }

  getPath(name: Parameters<App['getPath']>[0]): string {
    const folder = folders[name];
    if (!folder) throw new Error(`Failed to get '${name}' path`);
    return folder();
  }

  getAppPath = (): string => projectFolder(dirname(process.argv[1] ?? process.cwd()));
  getName = (): string => this.#manifest().productName ?? this.#manifest().name;
  getVersion = (): string => this.#manifest().version;
  getLocale = (): string => setup.locale;
  getSystemLocale = (): string => setup.locale;
  getPreferredSystemLanguages = (): string[] => [setup.locale];
  getGPUFeatureStatus = (): GPUFeatureStatus => this.gpuFeatureStatus;

  requestSingleInstanceLock(additionalData?: Record<string, unknown>): boolean {
    const start = { argv: process.argv, folder: process.cwd(), additionalData };
    return takeLock(start, (second) =>
      this.emit('second-instance', new PreventableEvent(), second.argv, second.folder, second.additionalData),
    );
  }
  hasSingleInstanceLock = holdsLock;
  releaseSingleInstanceLock = releaseLock;

  #manifest(): Manifest {
    return JSON.parse(readFileSync(join(this.getAppPath(), 'package.json'), 'utf8')) as Manifest;
  }

  #allows(name: string): boolean {
    const event = new PreventableEvent();
    this.emit(name, event);
    return !event.defaultPrevented;
  }

  #onAllClosed(): void {
    if (this.#isExiting) this.#shutDown();
    else if (this.#isQuitting) this.#finish();
    else if (!this.emit('window-all-closed')) this.quit();
  }

  #finish(): void {
    if (this.#allows('will-quit')) this.#shutDown();
    else this.#isQuitting = false;
  }

  #shutDown(): void {
    if (this.#isShutDown) return;
    this.#isShutDown = true;
    this.emit('quit', new PreventableEvent(), this.#exitCode);
    // Told to quit while it starts, a program still sees itself become ready.
    if (this.#isReady) this.#end();
  }

  #end(): void {
    void announced().then(() => process.exit(this.#exitCode));
  }
}

export const app = new BenchApp();

export function demandReady(what: string): void {
  if (!app.isReady()) throw new Error(`${what} cannot be used before the app is ready`);
}
