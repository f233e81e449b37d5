import { once } from 'node:events';
import { join } from 'node:path';
import type { GPUFeatureStatus, Rectangle, Size } from 'electron';
import { sleep } from '#common/times.ts';
import { findChromium, hasDisplay, quietFlags } from './chromium.ts';
import { DevToolsPipe } from './devtools-pipe.ts';
import { setDisplays, type DisplayOutline } from './screen.ts';
import { system } from './system.ts';
import type { WindowStatus } from './window-status.ts';

interface WindowListener {
  /** The user or the system has moved or resized the window, changed its state, or moved the focus. */
  onChange(change: Partial<WindowStatus>): void;
  onPageCrash(): void;
  onClosed(): void;
}

interface Target {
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

/** How much memory a page uses. */
export interface PageSize {
  nodes: number;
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

/**
 * How often the window's bounds are read, in ms, as Chromium doesn't report changes. A change counts once it has been
 * read twice.
 */
const POLL_INTERVAL = 100;
/** How long changes are ignored after one by the program, in ms. The window manager needs time to apply that one. */
const SETTLE_TIME = 500;
const CLOSE_TIMEOUT = 2000;

const ignore = (): void => undefined;

/** A window of the system's Chromium that shows the program's page. */
export class ChromiumWindow {
  static current: ChromiumWindow | undefined;
  readonly #browser: DevToolsPipe;
  readonly #listener: WindowListener;
  readonly #exited: Promise<void>;
  /** The queue of the program's changes. Each waits for the previous one, and the first for the window. */
  #queue: Promise<unknown>;
  #target: Target | undefined;
  #ignoreChangesUntil = 0;
  #lastStatus = '';
  isOpen = true;
  /** The size of the browser's frame around the page. The program's own window has none. */
  #frame: Size = { width: 0, height: 0 };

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
    this.#queue = this.#attach().catch(ignore);
    ChromiumWindow.current = this;
  }

  /** Measures the browser's frame, and then resizes the window so that the page alone fills these bounds. */
  fitPage(bounds?: Rectangle): void {
    this.#enqueue(async () => {
      const { width, height } = await this.#readBounds();
      const pageSize = (await this.#evaluate('({ width: innerWidth, height: innerHeight })')) as Size;
      const { cssVisualViewport } = await this.#callPage<LayoutMetrics>('Page.getLayoutMetrics');
      const { zoom = 1 } = cssVisualViewport;
      this.#frame = {
        width: Math.round(width - pageSize.width * zoom),
        height: Math.round(height - pageSize.height * zoom),
      };
    });
    this.apply({ bounds });
  }

  /** Changes the window, after all earlier changes. */
  apply({ state, bounds, isFocused }: Partial<WindowStatus>): void {
    this.#enqueue(async () => {
      if (state) await this.#setState(state);
      if (bounds) {
        const { x: left, y: top, width, height } = bounds;
        const size = { width: width + this.#frame.width, height: height + this.#frame.height };
        await this.#writeBounds({ left, top, ...size });
      }
      if (isFocused) await this.#callPage('Page.bringToFront');
    });
  }

  /** Crashes the page. The call fails, as a crashed page doesn't answer. */
  crash(): void {
    void this.#callPage('Page.crash').catch(ignore);
  }

  reload(): void {
    this.#enqueue(() => this.#callPage('Page.reload'));
  }

  async measure(): Promise<PageSize> {
    await this.#callPage('Performance.enable');
    // Each run can free objects that kept others alive.
    for (let times = 0; times < 3; times++) await this.#callPage('HeapProfiler.collectGarbage');
    const { metrics } = await this.#callPage<{ metrics: { name: string; value: number }[] }>(
      'Performance.getMetrics',
    );
    const valueOf = (metric: string): number => metrics.find(({ name }) => name === metric)!.value;
    return { nodes: valueOf('Nodes'), bytes: valueOf('JSHeapUsedSize') };
  }

  openTab(url: string): void {
    this.#enqueue(() => this.#browser.call('Target.createTarget', { url, newWindow: true }));
  }

  openDevTools(): void {
    this.#enqueue(() => this.#browser.call('Target.openDevTools', { targetId: this.#target?.targetId }));
  }

  /** Closes the page, so that its unload handlers run, and then the browser with all its other windows. */
  async close(): Promise<void> {
    if (this.isOpen) {
      this.isOpen = false;
      const closed = once(this.#browser, 'Target.detachedFromTarget');
      await this.#callPage('Page.close').catch(ignore);
      await Promise.race([closed, this.#exited, sleep(CLOSE_TIMEOUT)]);
    }
    await this.#browser.call('Browser.close').catch(ignore);
    await Promise.race([this.#exited, sleep(CLOSE_TIMEOUT)]);
    this.kill();
  }

  kill(): void {
    this.isOpen = false;
    this.#browser.kill();
    if (ChromiumWindow.current === this) ChromiumWindow.current = undefined;
  }

  async #attach(): Promise<void> {
    const attached = once(this.#browser, 'Target.attachedToTarget');
    const autoAttach = { autoAttach: true, waitForDebuggerOnStart: false, flatten: true };
    await this.#browser.call('Target.setAutoAttach', autoAttach);
    const [{ sessionId, targetInfo }] = (await attached) as [{ sessionId: string; targetInfo: Target }];
    const { targetId } = targetInfo;
    const { windowId } = await this.#browser.call<Target>('Browser.getWindowForTarget', { targetId });
    this.#target = { targetId, sessionId, windowId };

    this.#browser.on(
      'Target.detachedFromTarget',
      (event) => event.sessionId === sessionId && this.#onClosed(),
    );
    this.#browser.on('Inspector.targetCrashed', () => this.#listener.onPageCrash());
    await this.#callPage('Inspector.enable');
    await this.#browser.call('Browser.grantPermissions', { permissions: ['clipboardReadWrite'] });
    void this.#readHardware().catch(ignore);
    void this.#watch().catch(ignore);
  }

  async #readHardware(): Promise<void> {
    const { screenInfos } = await this.#callPage<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos');
    setDisplays(screenInfos.map(outlineOf));
    const { gpu } = await this.#browser.call<{ gpu: { featureStatus: GPUFeatureStatus } }>(
      'SystemInfo.getInfo',
    );
    system.gpu = gpu.featureStatus;
  }

  async #watch(): Promise<void> {
    while (this.isOpen) {
      const { left, top, width, height, windowState } = await this.#readBounds();
      const isFocused = (await this.#evaluate('document.hasFocus()')) === true;
      const state = windowState === 'fullscreen' ? 'maximized' : windowState;
      const size = { width: width - this.#frame.width, height: height - this.#frame.height };
      // The bounds of a minimised window aren't those that it will be restored to.
      const bounds = state === 'minimized' ? undefined : { x: left, y: top, ...size };
      const status = { state, isFocused, ...(bounds && { bounds }) };
      const isSettled = JSON.stringify(status) === this.#lastStatus && Date.now() > this.#ignoreChangesUntil;
      this.#lastStatus = JSON.stringify(status);
      if (isSettled) this.#listener.onChange(status);
      await sleep(POLL_INTERVAL);
    }
  }

  #enqueue(change: () => Promise<unknown>): void {
    this.#ignoreChangesUntil = Infinity;
    this.#queue = this.#queue
      .then(change)
      .catch(ignore)
      .then(() => (this.#ignoreChangesUntil = Date.now() + SETTLE_TIME));
  }

  async #setState(state: WindowStatus['state']): Promise<void> {
    const { windowState } = await this.#readBounds();
    if (windowState === state) return;
    if (windowState !== 'normal') await this.#writeBounds({ windowState: 'normal' });
    if (state !== 'normal') await this.#writeBounds({ windowState: state });
  }

  async #readBounds(): Promise<BrowserBounds> {
    const { windowId } = this.#target ?? {};
    const { bounds } = await this.#browser.call<{ bounds: BrowserBounds }>('Browser.getWindowBounds', {
      windowId,
    });
    return bounds;
  }

  #writeBounds(bounds: Partial<BrowserBounds>): Promise<unknown> {
    return this.#browser.call('Browser.setWindowBounds', { windowId: this.#target?.windowId, bounds });
  }

  async #evaluate(expression: string): Promise<unknown> {
    const parameters = { expression, returnByValue: true };
    const { result } = await this.#callPage<{ result: { value: unknown } }>('Runtime.evaluate', parameters);
    return result.value;
  }

  #callPage<CallResult>(method: string, parameters = {}): Promise<CallResult> {
    return this.#browser.call<CallResult>(method, parameters, this.#target?.sessionId);
  }

  #onClosed(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.#listener.onClosed();
  }
}
