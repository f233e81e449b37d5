import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, BrowserWindow as ElectronWindow, Rectangle } from 'electron';
import { livePage } from './live-page.ts';
import { pageServer } from './page-server.ts';
import { PreventableEvent } from './preventable-event.ts';
import { ChromiumWindow, type BrowserStatus, type PageSize } from './chromium-window.ts';
import { screen } from './screen.ts';
import { throwIfTooEarly, system } from './system.ts';
import { WebContents } from './web-contents.ts';
import { WindowStatusTracker, type WindowStatus } from './window-status.ts';

/** The members of Electron's windows that the program uses. */
type ProvidedMember =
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

/** Returns where a new window opens. Without a position, it's centred on the primary display. */
function initialBounds({ width = 800, height = 600, x, y }: BrowserWindowConstructorOptions): Rectangle {
  const { workArea } = screen.getPrimaryDisplay();
  const centredX = Math.round(workArea.x + (workArea.width - width) / 2);
  const centredY = Math.round(workArea.y + (workArea.height - height) / 2);
  return { x: x ?? centredX, y: y ?? centredY, width, height };
}

/** How the program changes its window. It never sets the bounds. */
type ChangeByProgram = Partial<Omit<WindowStatus, 'bounds'>>;

/**
 * Replaces Electron's windows. The page is in a window of the system's Chromium, or if the bench has opened none, in
 * any browser of the user.
 */
export class BrowserWindow extends EventEmitter implements Pick<ElectronWindow, ProvidedMember> {
  /** The program's window. The bench only allows one at a time. */
  static current: BrowserWindow | undefined;
  static getAllWindows = (): BrowserWindow[] => (BrowserWindow.current ? [BrowserWindow.current] : []);
  static readonly lifecycle = new EventEmitter<{ closed: []; 'close-refused': [] }>();

  readonly webContents: WebContents;
  /** Knows the window's bounds and state, also without a browser. */
  readonly #statusTracker: WindowStatusTracker;
  /** The browser's window. Undefined if the bench hasn't opened a browser. */
  #chromium: ChromiumWindow | undefined;
  #isClosing = false;

  /** Opens the window. Throws if the program isn't ready yet, or if another window is open. */
  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    throwIfTooEarly('A window');
    if (BrowserWindow.current) throw new Error('The bench shows one window at a time');
    BrowserWindow.current = this;
    this.webContents = new WebContents(options);
    this.webContents.on('did-finish-load', () => this.#onLoaded());
    this.#statusTracker = new WindowStatusTracker(this, initialBounds(options), options);
    for (const event of ['minimize', 'maximize', 'restore'])
      this.on(event, () => this.#tellPageWhetherVisible());
    if (options.show !== false) this.show();
  }

  /** Resolves when a browser has loaded the page. */
  loadURL(url: string): Promise<void> {
    const pageLoaded = this.webContents.load(url);
    if (this.#chromium) this.#chromium.reload();
    else if (system.hasBrowser) this.#openChromium();
    return pageLoaded;
  }

  isDestroyed = (): boolean => this.webContents.isDestroyed();
  isFocused = (): boolean => this.#statusTracker.status.isFocused;
  isMinimized = (): boolean => this.#statusTracker.status.state === 'minimized';
  isMaximized = (): boolean => this.#statusTracker.status.state === 'maximized';
  getBounds = (): Rectangle => ({ ...this.#statusTracker.status.bounds });
  getContentSize = (): [number, number] => [this.getBounds().width, this.getBounds().height];
  getNormalBounds = (): Rectangle => ({ ...this.#statusTracker.normalBounds });
  setMinimumSize = (minWidth: number, minHeight: number): void => {
    this.#statusTracker.minimum = { minWidth, minHeight };
  };

  show = (): void => this.#changeByProgram({ isVisible: true, isFocused: true });
  focus = (): void => this.#changeByProgram({ isFocused: true });
  minimize = (): void => this.#changeByProgram({ state: 'minimized' });
  maximize = (): void =>
    this.#changeByProgram({ state: 'maximized', isVisible: true, isFocused: this.isFocused() });
  unmaximize = (): void => {
    if (this.isMaximized()) this.#changeByProgram({ state: 'normal' });
  };
  restore = (): void =>
    this.#changeByProgram({ state: this.isMinimized() ? this.#statusTracker.restoredState : 'normal' });

  /** Closes the window, unless the program prevents that. The page can first run its unload handlers. */
  close(): void {
    if (this.#isClosing || this.isDestroyed()) return;
    const event = new PreventableEvent();
    this.emit('close', event);
    if (event.defaultPrevented) return this.#keepOpen();
    this.#isClosing = true;
    // If the bench hasn't opened the browser, only the page in it closes.
    const pageClosed = (this.#chromium ?? this.webContents).close();
    void pageClosed.then(() => this.#destroy());
  }

  /** Changes the window as the user or the system would. */
  changeFromOutside(change: Partial<WindowStatus>): void {
    this.#statusTracker.change(change);
    this.#chromium?.apply(change);
  }

  crashPage(): void {
    if (this.#chromium) return this.#chromium.crash();
    livePage.simulateCrash();
    this.#reportCrash();
  }

  /** Measures the page's nodes and memory. Undefined if the page is in a browser that the bench hasn't opened. */
  measurePage = (): Promise<PageSize> | undefined => this.#chromium?.measurePage();

  get status(): Readonly<WindowStatus> {
    return this.#statusTracker.status;
  }

  /** Call this when the program has prevented that the window closes. */
  #keepOpen(): void {
    BrowserWindow.lifecycle.emit('close-refused');
    const hasUserClosedBrowser = this.#chromium && !this.#chromium.isOpen;
    // If the user has closed the browser, the page needs another one.
    if (hasUserClosedBrowser) void this.#chromium!.close().then(() => this.#openChromium());
  }

  #destroy(): void {
    this.webContents.destroy();
    BrowserWindow.current = undefined;
    this.emit('closed');
    BrowserWindow.lifecycle.emit('closed');
  }

  /** Changes the window as the program has asked, and the browser's window in the same way. */
  #changeByProgram(change: ChangeByProgram): void {
    if (this.isDestroyed()) throw new TypeError('Object has been destroyed');
    this.#statusTracker.change(change);
    const { isVisible, state } = this.#statusTracker.status;
    // Chromium can't hide a window, but only minimise it.
    const browserState = isVisible ? state : 'minimized';
    const changesState = change.state !== undefined || change.isVisible !== undefined;
    this.#chromium?.apply({ isFocused: change.isFocused, state: changesState ? browserState : undefined });
  }

  #reportCrash(): void {
    const details = { reason: 'crashed', exitCode: 1 };
    this.webContents.emit('render-process-gone', new PreventableEvent(), details);
  }

  #tellPageWhetherVisible(): void {
    livePage.post('visible', !this.isMinimized());
  }

  /** Called when a browser has loaded the page. Only now can the browser's window get the right size. */
  #onLoaded(): void {
    this.#tellPageWhetherVisible();
    // `apply` waits for the borders, and needs them to get the size of the page right.
    this.#chromium?.measureBorders();
    const { state, bounds } = this.#statusTracker.status;
    // A maximised window keeps the size that the browser has given it.
    if (state === 'normal') this.#chromium?.apply({ bounds });
    this.emit('ready-to-show');
  }

  /** Takes over how the user or the system has changed the browser's window. */
  #followBrowser(browserStatus: BrowserStatus): void {
    // While the program hides its window, the bench has minimised that of the browser.
    const isHiddenByProgram = !this.#statusTracker.status.isVisible;
    if (isHiddenByProgram) return;
    // The program's window still has its old state.
    const isRestored = this.isMinimized() && browserStatus.state !== 'minimized';
    // Chromium doesn't focus the page when its window is restored.
    if (isRestored) this.#chromium?.apply({ isFocused: true });
    this.#statusTracker.change(browserStatus);
    // If the browser's window is smaller than the program allows, the program's window is now larger.
    const { state, bounds } = this.#statusTracker.status;
    const { width, height } = browserStatus.bounds ?? bounds;
    const isTooSmall = width < bounds.width || height < bounds.height;
    if (state === 'normal' && isTooSmall) this.#chromium?.apply({ bounds });
  }

  #openChromium(): void {
    this.#chromium = new ChromiumWindow(pageServer.address, this.getNormalBounds(), {
      onStatus: (status) => this.#followBrowser(status),
      onPageCrash: () => this.#reportCrash(),
      onClosed: () => this.close(),
    });
    // Browsers always open a normal window.
    this.#chromium.apply({ state: this.#statusTracker.status.state });
  }
}
