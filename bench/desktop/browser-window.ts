import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, BrowserWindow as ElectronWindow, Rectangle } from 'electron';
import { livePage } from './live-page.ts';
import { pageServer } from './page-server.ts';
import { PreventableEvent } from './preventable-event.ts';
import { RealWindow, type PageSize } from './real-window.ts';
import { screen } from './screen.ts';
import { demandReady, system } from './system.ts';
import { WebContents } from './web-contents.ts';
import { WindowTracker, type WindowStatus } from './window-status.ts';

type Provided =
  | 'close'
  | 'focus'
  | 'getBounds'
  | 'getContentSize'
  | 'getNormalBounds'
  | 'isDestroyed'
  | 'isFocused'
  | 'isMaximized'
  | 'isMinimized'
  | 'loadURL'
  | 'maximize'
  | 'minimize'
  | 'restore'
  | 'setMinimumSize'
  | 'show'
  | 'unmaximize';

/** The platform's place for a window without one of its own: the middle of the primary display. */
function placed({ width = 800, height = 600, x, y }: BrowserWindowConstructorOptions): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  const centre = (start: number, room: number, size: number): number => Math.round(start + (room - size) / 2);
  return {
    x: x ?? centre(workArea.x, workArea.width, width),
    y: y ?? centre(workArea.y, workArea.height, height),
    width,
    height,
  };
}

export class BrowserWindow extends EventEmitter implements Pick<ElectronWindow, Provided> {
  /** The bench shows one window at a time. */
  static current: BrowserWindow | undefined;
  static getAllWindows = (): BrowserWindow[] => (BrowserWindow.current ? [BrowserWindow.current] : []);
  /** Tells the application when its window is gone, or refuses to close. */
  static readonly life = new EventEmitter<{ closed: []; 'close-refused': [] }>();

  readonly webContents: WebContents;
  readonly #tracker: WindowTracker;
  #real: RealWindow | undefined;
  #isClosing = false;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    demandReady('A window');
    if (BrowserWindow.current) throw new Error('The bench shows one window at a time');
    BrowserWindow.current = this;
    this.webContents = new WebContents(options);
    this.webContents.on('did-finish-load', () => this.#onLoaded());
    this.#tracker = new WindowTracker(this, placed(options), options);
    for (const event of ['minimize', 'maximize', 'restore']) this.on(event, () => this.#tellSight());
    if (options.show !== false) this.show();
  }

  loadURL(url: string): Promise<void> {
    const loaded = this.webContents.load(url);
    if (this.#real) this.#real.reload();
    else if (system.hasBrowser) this.#openReal();
    return loaded;
  }

  isDestroyed = (): boolean => this.webContents.isDestroyed();
  isFocused = (): boolean => this.#tracker.status.isFocused;
  isMinimized = (): boolean => this.#tracker.status.state === 'minimized';
  isMaximized = (): boolean => this.#tracker.status.state === 'maximized';
  getBounds = (): Rectangle => ({ ...this.#tracker.status.bounds });
  getContentSize = (): [number, number] => [this.getBounds().width, this.getBounds().height];
  getNormalBounds = (): Rectangle => ({ ...this.#tracker.normalBounds });
  setMinimumSize = (minWidth: number, minHeight: number): void =>
    void (this.#tracker.minimum = { minWidth, minHeight });

  show = (): void => this.#wish({ isVisible: true, isFocused: true });
  focus = (): void => this.#wish({ isFocused: true });
  minimize = (): void => this.#wish({ state: 'minimized' });
  maximize = (): void => this.#wish({ state: 'maximized', isVisible: true, isFocused: this.isFocused() });
  unmaximize = (): void => void (this.isMaximized() && this.#wish({ state: 'normal' }));
  restore = (): void => this.#wish({ state: this.isMinimized() ? this.#tracker.stateBeneath : 'normal' });

  close(): void {
    if (this.#isClosing || this.isDestroyed()) return;
    const event = new PreventableEvent();
    this.emit('close', event);
    if (event.defaultPrevented) {
      BrowserWindow.life.emit('close-refused');
      // The user closed the browser's window, but the program keeps its own.
      if (this.#real && !this.#real.isOpen) void this.#real.close().then(() => this.#openReal());
      return;
    }
    this.#isClosing = true;
    void (this.#real ?? this.webContents).close().then(() => this.#destroy());
  }

  /** What the user or the system does to the window. */
  actFromOutside(change: Partial<WindowStatus>): void {
    this.#tracker.change(change);
    this.#real?.apply(change);
  }

  /** The page's process ends without a chance to say anything. */
  losePage(): void {
    if (this.#real) return this.#real.crash();
    livePage.lose();
    this.#tellLoss();
  }

  /** Undefined for a page in a browser that others have opened. */
  measurePage = (): Promise<PageSize> | undefined => this.#real?.measure();

  get status(): Readonly<WindowStatus> {
    return this.#tracker.status;
  }

  #destroy(): void {
    this.webContents.destroy();
    BrowserWindow.current = undefined;
    this.emit('closed');
    BrowserWindow.life.emit('closed');
  }

  #wish(change: Partial<WindowStatus>): void {
    if (this.isDestroyed()) throw new TypeError('Object has been destroyed');
    this.#tracker.change(change);
    const { isVisible, state } = this.#tracker.status;
    const changesState = change.state !== undefined || change.isVisible !== undefined;
    this.#real?.apply({
      isFocused: change.isFocused,
      // A browser cannot hide a window; minimised is the nearest.
      state: changesState ? (isVisible ? state : 'minimized') : undefined,
    });
  }

  #tellLoss(): void {
    const details = { reason: 'crashed', exitCode: 1 };
    this.webContents.emit('render-process-gone', new PreventableEvent(), details);
  }

  #tellSight(): void {
    livePage.post('seen', !this.isMinimized());
  }

  #onLoaded(): void {
    this.#tellSight();
    const { state, bounds } = this.#tracker.status;
    this.#real?.fit(state === 'normal' ? bounds : undefined);
    this.emit('ready-to-show');
  }

  /** The browser's own limit is lower than the program's. */
  #follow(change: Partial<WindowStatus>): void {
    if (!this.#tracker.status.isVisible) return;
    // A browser that comes back leaves its page without the focus.
    if (this.isMinimized() && change.state !== 'minimized') this.#real?.apply({ isFocused: true });
    this.#tracker.change(change);
    const { state, bounds } = this.#tracker.status;
    const { width = bounds.width, height = bounds.height } = change.bounds ?? {};
    if (state === 'normal' && (width < bounds.width || height < bounds.height)) this.#real?.apply({ bounds });
  }

  #openReal(): void {
    this.#real = new RealWindow(pageServer.address, this.getNormalBounds(), {
      onChange: (change) => this.#follow(change),
      onPageCrash: () => this.#tellLoss(),
      onGone: () => this.close(),
    });
    this.#real.apply({ state: this.#tracker.status.state });
  }
}
