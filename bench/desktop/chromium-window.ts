import { once } from 'node:events';
import { join } from 'node:path';
import type { GPUFeatureStatus, Rectangle, Size } from 'electron';
import { sleep } from '#common/times.ts';
import { findChromium, hasDisplay, quietFlags } from './chromium.ts';
import { DevToolsPipe } from './devtools-pipe.ts';
import { setDisplays, type DisplayOutline } from './screen.ts';
import { system } from './system.ts';
import type { WindowStatus } from './window-status.ts';

export interface BrowserStatus extends Pick<WindowStatus, 'state' | 'isFocused'> {
  /** The position of the window, and the size of the page in it. Undefined while the window is minimised. */
  bounds?: Rectangle;
}

interface WindowListener {
  /** Called again and again while the window stands still, also if its status is the same as before. */
  onStatus(status: BrowserStatus): void;
  onPageCrash(): void;
  onClosed(): void;
}

/** The browser's ids of the program's page: for calls to the browser and to the page, and for the page's window. */
interface PageIds {
  targetId: string;
  sessionId: string;
  windowId: number;
}

interface BrowserBounds {
  left: number;
  top: number;
  width: number;
  height: number;
  windowState: WindowStatus['state'] | 'fullscreen';
}

interface ScreenInfo extends Pick<BrowserBounds, 'left' | 'top' | 'width' | 'height'> {
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
  devicePixelRatio: number;
}

export interface PageSize {
  /** The number of nodes in the page's documents. */
  nodes: number;
  /** The memory that the page's scripts use. */
  bytes: number;
}

interface LayoutMetrics {
  cssVisualViewport: { zoom?: number };
}

const outlineOf = (info: ScreenInfo): DisplayOutline => ({
  bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
  workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
  scaleFactor: info.devicePixelRatio,
});

/** All times are in ms. Chromium doesn't report when the user changes the window, so its status is read this often. */
const POLL_INTERVAL = 100;
/** The system needs time to carry out a change by the program. Until then, the window's status is ignored. */
const SETTLE_TIME = 500;
/** How long the browser may take to close the page, and then to end. */
const CLOSE_TIMEOUT = 2000;

/** Ignores the errors of calls that may fail, as the user can close the browser at any time. */
const ignore = (): void => undefined;

/** A window of the system's Chromium that shows the program's page. */
export class ChromiumWindow {
  /** The open window. Undefined without a browser. */
  static current: ChromiumWindow | undefined;
  readonly #browser: DevToolsPipe;
  readonly #listener: WindowListener;
  readonly #exited: Promise<void>;
  /** Resolves when all changes by the program have been carried out. */
  #pendingChanges: Promise<unknown>;
  /** The ids of the program's page. Undefined until the window is open. */
  #page: PageIds | undefined;
  /** The window's status is ignored until this time. */
  #ignoreStatusUntil = 0;
  #lastStatusJson = '';
  /** False once the user or the program has closed the window. */
  isOpen = true;
  /** How much larger the browser's window is than the page in it. The program's own window has no borders. */
  #borders: Size = { width: 0, height: 0 };

  /** Starts a browser, whose window shows the page at this address. */
  constructor(address: string, { x, y, width, height }: Rectangle, listener: WindowListener) {
    this.#listener = listener;
    this.#browser = new DevToolsPipe(findChromium() ?? 'chromium', [
      `--app=${address}`,
      `--user-data-dir=${join(system.userData, 'chromium')}`,
      `--lang=${system.locale}`,
      `--window-position=${x},${y}`,
      `--window-size=${width},${height}`,
      ...quietFlags,
      ...(hasDisplay ? [] : ['--headless']),
    ]);
    this.#exited = new Promise((resolve) => this.#browser.once('exit', () => resolve()));
    void this.#exited.then(() => this.#onClosed());
    // All changes wait until the window is open.
    this.#pendingChanges = this.#connectToPage().catch(ignore);
    ChromiumWindow.current = this;
  }

  /** Measures the borders of the browser's window. From then on, `apply` adds them to the size of the page. */
  measureBorders(): void {
    this.#enqueue(async () => {
      const windowSize = await this.#readBounds();
      const pageSize = (await this.#evaluate('({ width: innerWidth, height: innerHeight })')) as Size;
      const { cssVisualViewport } = await this.#callPage<LayoutMetrics>('Page.getLayoutMetrics');
      // If the user has zoomed in, each pixel of the page is larger than one of the window.
      const { zoom = 1 } = cssVisualViewport;
      this.#borders = {
        width: Math.round(windowSize.width - pageSize.width * zoom),
        height: Math.round(windowSize.height - pageSize.height * zoom),
      };
    });
  }

  /** Changes the window after all earlier changes. `bounds` has its position, but the size of the page in it. */
  apply({ state, bounds, isFocused }: Partial<WindowStatus>): void {
    this.#enqueue(async () => {
      if (state) await this.#setState(state);
      if (bounds) {
        const { x: left, y: top, width, height } = bounds;
        const size = { width: width + this.#borders.width, height: height + this.#borders.height };
        await this.#writeBounds({ left, top, ...size });
      }
      // Chromium can't take the focus away from a window.
      if (isFocused) await this.#callPage('Page.bringToFront');
    });
  }

  crash(): void {
    // A crashed page can't answer, so the call always fails.
    void this.#callPage('Page.crash').catch(ignore);
  }

  reload(): void {
    this.#enqueue(() => this.#callPage('Page.reload'));
  }

  /** Measures the page's nodes and memory after removing what the page no longer uses. */
  async measurePage(): Promise<PageSize> {
    await this.#callPage('Performance.enable');
    // One run isn't enough, as some objects can only be freed after others.
    for (let run = 0; run < 3; run++) await this.#callPage('HeapProfiler.collectGarbage');
    const { metrics } = await this.#callPage<{ metrics: { name: string; value: number }[] }>(
      'Performance.getMetrics',
    );
    const valueOf = (metric: string): number => metrics.find(({ name }) => name === metric)!.value;
    return { nodes: valueOf('Nodes'), bytes: valueOf('JSHeapUsedSize') };
  }

  /** Opens an address in a separate window. */
  openTab(url: string): void {
    this.#enqueue(() => this.#browser.call('Target.createTarget', { url, newWindow: true }));
  }

  openDevTools(): void {
    this.#enqueue(() => this.#browser.call('Target.openDevTools', { targetId: this.#page?.targetId }));
  }

  /** Closes the page, whose unload handlers run, and then the browser. If the browser takes too long, it's killed. */
  async close(): Promise<void> {
    if (this.isOpen) {
      this.isOpen = false;
      const pageClosed = once(this.#browser, 'Target.detachedFromTarget');
      await this.#callPage('Page.close').catch(ignore);
      await Promise.race([pageClosed, this.#exited, sleep(CLOSE_TIMEOUT)]);
    }
    await this.#browser.call('Browser.close').catch(ignore);
    await Promise.race([this.#exited, sleep(CLOSE_TIMEOUT)]);
    // Usually, the browser has already ended.
    this.kill();
  }

  kill(): void {
    this.isOpen = false;
    this.#browser.kill();
    if (ChromiumWindow.current === this) ChromiumWindow.current = undefined;
  }

  /** Waits for the browser's window and the page in it. From then on, the listener is told what happens to them. */
  async #connectToPage(): Promise<void> {
    this.#page = await this.#findPage();
    const { sessionId } = this.#page;
    this.#browser.on('Target.detachedFromTarget', (event) => {
      if (event.sessionId === sessionId) this.#onClosed();
    });
    this.#browser.on('Inspector.targetCrashed', () => this.#listener.onPageCrash());
    // Without this call, the browser doesn't report crashes.
    await this.#callPage('Inspector.enable');
    await this.#browser.call('Browser.grantPermissions', { permissions: ['clipboardReadWrite'] });
    void this.#detectHardware().catch(ignore);
    void this.#watchStatus().catch(ignore);
  }

  /** Finds the program's page, once the browser has opened its window. */
  async #findPage(): Promise<PageIds> {
    const attached = once(this.#browser, 'Target.attachedToTarget');
    // The browser now reports each page that it has opened or will open. The first one is the program's page.
    const options = { autoAttach: true, waitForDebuggerOnStart: false, flatten: true };
    await this.#browser.call('Target.setAutoAttach', options);
    const [{ sessionId, targetInfo }] = (await attached) as [
      { sessionId: string; targetInfo: { targetId: string } },
    ];
    const { targetId } = targetInfo;
    const { windowId } = await this.#browser.call<{ windowId: number }>('Browser.getWindowForTarget', {
      targetId,
    });
    return { targetId, sessionId, windowId };
  }

  /** Finds out which displays and graphics features there are. The program asks Electron for them. */
  async #detectHardware(): Promise<void> {
    const { screenInfos } = await this.#callPage<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos');
    setDisplays(screenInfos.map(outlineOf));
    const { gpu } = await this.#browser.call<{ gpu: { featureStatus: GPUFeatureStatus } }>(
      'SystemInfo.getInfo',
    );
    system.gpu = gpu.featureStatus;
  }

  /** Reports the window's status regularly, except while the user may be moving it, or the program changes it. */
  async #watchStatus(): Promise<void> {
    while (this.isOpen) {
      const status = await this.#readStatus();
      const statusJson = JSON.stringify(status);
      const hasSettled = statusJson === this.#lastStatusJson;
      this.#lastStatusJson = statusJson;
      const isChangingByProgram = Date.now() <= this.#ignoreStatusUntil;
      if (hasSettled && !isChangingByProgram) this.#listener.onStatus(status);
      await sleep(POLL_INTERVAL);
    }
  }

  /** Returns the status of the browser's window, which the program's window then takes over. */
  async #readStatus(): Promise<BrowserStatus> {
    const { left, top, width, height, windowState } = await this.#readBounds();
    const isFocused = (await this.#evaluate('document.hasFocus()')) === true;
    // The program's window has no full-screen mode. A browser in full screen counts as maximised.
    const state = windowState === 'fullscreen' ? 'maximized' : windowState;
    // The bounds of a minimised window aren't those that it will be restored to.
    if (state === 'minimized') return { state, isFocused };
    const size = { width: width - this.#borders.width, height: height - this.#borders.height };
    return { state, isFocused, bounds: { x: left, y: top, ...size } };
  }

  /** Carries out a change after all earlier ones. Until the window has settled, its status isn't reported. */
  #enqueue(change: () => Promise<unknown>): void {
    this.#ignoreStatusUntil = Infinity;
    this.#pendingChanges = this.#pendingChanges
      .then(change)
      .catch(ignore)
      .then(() => (this.#ignoreStatusUntil = Date.now() + SETTLE_TIME));
  }

  async #setState(state: WindowStatus['state']): Promise<void> {
    const { windowState } = await this.#readBounds();
    if (windowState === state) return;
    // A window must be normal before it can get another state.
    if (windowState !== 'normal') await this.#writeBounds({ windowState: 'normal' });
    if (state !== 'normal') await this.#writeBounds({ windowState: state });
  }

  async #readBounds(): Promise<BrowserBounds> {
    const { bounds } = await this.#browser.call<{ bounds: BrowserBounds }>('Browser.getWindowBounds', {
      windowId: this.#page?.windowId,
    });
    return bounds;
  }

  #writeBounds(bounds: Partial<BrowserBounds>): Promise<unknown> {
    return this.#browser.call('Browser.setWindowBounds', { windowId: this.#page?.windowId, bounds });
  }

  /** Returns the value of a JavaScript expression in the page. */
  async #evaluate(expression: string): Promise<unknown> {
    const parameters = { expression, returnByValue: true };
    const { result } = await this.#callPage<{ result: { value: unknown } }>('Runtime.evaluate', parameters);
    return result.value;
  }

  /** Calls a method of the DevTools protocol for the page. */
  #callPage<CallResult>(method: string, parameters = {}): Promise<CallResult> {
    return this.#browser.call<CallResult>(method, parameters, this.#page?.sessionId);
  }

  /** Does nothing if the program itself has closed the window. */
  #onClosed(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.#listener.onClosed();
  }
}
