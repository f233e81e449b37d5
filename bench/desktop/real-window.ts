import { once } from 'node:events';
import { join } from 'node:path';
import type { GPUFeatureStatus, Rectangle, Size } from 'electron';
import { sleep } from '#common/times.ts';
import { findChromium, hasDisplay, quietFlags } from './chromium.ts';
import { DevToolsPipe } from './devtools-pipe.ts';
import { setDisplays, type DisplayOutline } from './screen.ts';
import { system } from './system.ts';
import type { WindowStatus } from './window-status.ts';

interface Listener {
  /** The user or the system moved it, resized it, took its focus … */
  onChange(change: Partial<WindowStatus>): void;
  onPageCrash(): void;
  onGone(): void;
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

/** What a page keeps in memory. */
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

/** Chromium tells of no move, so the window is looked at; what was seen twice counts. */
const lookMs = 100;
/** How long the window manager may take to follow the program. */
const settleMs = 500;
const closeMs = 2000;

const ignore = (): void => undefined;

/** The program's window as one of the system's Chromium. */
export class RealWindow {
  static current: RealWindow | undefined;
  readonly #browser: DevToolsPipe;
  readonly #listener: Listener;
  readonly #exited: Promise<void>;
  /** Each wish waits for the one before, the first for the window. */
  #wishes: Promise<unknown>;
  #target: Target | undefined;
  #quietUntil = 0;
  #lastSeen = '';
  isOpen = true;
  /** What the browser's own frame takes; the program's window has none. */
  #frame: Size = { width: 0, height: 0 };

  constructor(address: string, { x, y, width, height }: Rectangle, listener: Listener) {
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
    void this.#exited.then(() => this.#onGone());
    this.#wishes = this.#attach().catch(ignore);
    RealWindow.current = this;
  }

  /** Gives the page itself the size that the window is meant to have. */
  fit(bounds?: Rectangle): void {
    this.#wish(async () => {
      const { width, height } = await this.#readBounds();
      const inner = (await this.#evaluate('({ width: innerWidth, height: innerHeight })')) as Size;
      const { cssVisualViewport } = await this.#callPage<LayoutMetrics>('Page.getLayoutMetrics');
      const { zoom = 1 } = cssVisualViewport;
      this.#frame = {
        width: Math.round(width - inner.width * zoom),
        height: Math.round(height - inner.height * zoom),
      };
    });
    this.apply({ bounds });
  }

  apply({ state, bounds, isFocused }: Partial<WindowStatus>): void {
    this.#wish(async () => {
      if (state) await this.#setState(state);
      if (bounds) {
        const { x: left, y: top, width, height } = bounds;
        const size = { width: width + this.#frame.width, height: height + this.#frame.height };
        await this.#writeBounds({ left, top, ...size });
      }
      if (isFocused) await this.#callPage('Page.bringToFront');
    });
  }

  /** No answer comes from a page that has gone. */
  crash(): void {
    void this.#callPage('Page.crash').catch(ignore);
  }

  reload(): void {
    this.#wish(() => this.#callPage('Page.reload'));
  }

  async measure(): Promise<PageSize> {
    await this.#callPage('Performance.enable');
    // What is found to be of no use can hold more.
    for (let times = 0; times < 3; times++) await this.#callPage('HeapProfiler.collectGarbage');
    const { metrics } = await this.#callPage<{ metrics: { name: string; value: number }[] }>(
      'Performance.getMetrics',
    );
    const valueOf = (metric: string): number => metrics.find(({ name }) => name === metric)!.value;
    return { nodes: valueOf('Nodes'), bytes: valueOf('JSHeapUsedSize') };
  }

  openTab(url: string): void {
    this.#wish(() => this.#browser.call('Target.createTarget', { url, newWindow: true }));
  }

  openDevTools(): void {
    this.#wish(() => this.#browser.call('Target.openDevTools', { targetId: this.#target?.targetId }));
  }

  /** Ends the page as a closing window does, then the browser with all else that it shows. */
  async close(): Promise<void> {
    if (this.isOpen) {
      this.isOpen = false;
      const closed = once(this.#browser, 'Target.detachedFromTarget');
      await this.#callPage('Page.close').catch(ignore);
      await Promise.race([closed, this.#exited, sleep(closeMs)]);
    }
    await this.#browser.call('Browser.close').catch(ignore);
    await Promise.race([this.#exited, sleep(closeMs)]);
    this.kill();
  }

  kill(): void {
    this.isOpen = false;
    this.#browser.kill();
    if (RealWindow.current === this) RealWindow.current = undefined;
  }

  async #attach(): Promise<void> {
    const attached = once(this.#browser, 'Target.attachedToTarget');
    const autoAttach = { autoAttach: true, waitForDebuggerOnStart: false, flatten: true };
    await this.#browser.call('Target.setAutoAttach', autoAttach);
    const [{ sessionId, targetInfo }] = (await attached) as [{ sessionId: string; targetInfo: Target }];
    const { targetId } = targetInfo;
    const { windowId } = await this.#browser.call<Target>('Browser.getWindowForTarget', { targetId });
    this.#target = { targetId, sessionId, windowId };

    this.#browser.on('Target.detachedFromTarget', (gone) => gone.sessionId === sessionId && this.#onGone());
    this.#browser.on('Inspector.targetCrashed', () => this.#listener.onPageCrash());
    await this.#callPage('Inspector.enable');
    await this.#browser.call('Browser.grantPermissions', { permissions: ['clipboardReadWrite'] });
    void this.#learnHardware().catch(ignore);
    void this.#watch().catch(ignore);
  }

  async #learnHardware(): Promise<void> {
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
      // Where a minimised window lies is not where it will come back.
      const bounds = state === 'minimized' ? undefined : { x: left, y: top, ...size };
      const seen = { state, isFocused, ...(bounds && { bounds }) };
      const isSettled = JSON.stringify(seen) === this.#lastSeen && Date.now() > this.#quietUntil;
      this.#lastSeen = JSON.stringify(seen);
      if (isSettled) this.#listener.onChange(seen);
      await sleep(lookMs);
    }
  }

  #wish(act: () => Promise<unknown>): void {
    this.#quietUntil = Infinity;
    this.#wishes = this.#wishes
      .then(act)
      .catch(ignore)
      .then(() => (this.#quietUntil = Date.now() + settleMs));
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

  #callPage<Answer>(method: string, parameters = {}): Promise<Answer> {
    return this.#browser.call<Answer>(method, parameters, this.#target?.sessionId);
  }

  #onGone(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.#listener.onGone();
  }
}
