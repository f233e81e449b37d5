import { EventEmitter } from 'node:events';
import type {
  BrowserWindowConstructorOptions,
  HandlerDetails,
  WebContents as ElectronContents,
} from 'electron';
import { setClipboard } from './clipboard.ts';
import { livePage, type PageConnection } from './live-page.ts';
import { fromBrowserAddress } from './page-address.ts';
import { pageServer } from './page-server.ts';
import { PreventableEvent } from './preventable-event.ts';
import { ChromiumWindow } from './chromium-window.ts';
import { openLink } from './shell.ts';
import { session } from './web-request.ts';

type ProvidedMember =
  'id' | 'isDestroyed' | 'openDevTools' | 'send' | 'setWindowOpenHandler' | 'setZoomFactor';
type WindowOpenHandler = Parameters<ElectronContents['setWindowOpenHandler']>[0];

/** Emits the messages that pages send. */
export const ipcMain = new EventEmitter();

let lastId = 0;

/** The page of a window. It can be open in any browser that loads the bench's address, but only in one at a time. */
export class WebContents extends EventEmitter implements Pick<ElectronContents, ProvidedMember> {
  readonly id = ++lastId;
  readonly session = session.defaultSession;
  readonly preload: string;
  readonly icon: string;
  /** The address that the program has loaded. The page may have navigated since. */
  loadedAddress = '';
  #address = '';
  #pendingLoad: { resolve(): void; reject(error: Error): void } | undefined;
  #isDestroyed = false;
  #handleWindowOpen: WindowOpenHandler = () => ({ action: 'allow' });

  constructor({ webPreferences, icon }: BrowserWindowConstructorOptions) {
    super();
    this.preload = webPreferences?.preload ?? '';
    this.icon = String(icon ?? '');
  }

  isDestroyed = (): boolean => this.#isDestroyed;
  setWindowOpenHandler = (handler: WindowOpenHandler): void => void (this.#handleWindowOpen = handler);
  /** Does nothing. The zoom of a browser can't be set from outside. */
  setZoomFactor = (): void => undefined;
  openDevTools = (): void => ChromiumWindow.current?.openDevTools();

  send(channel: string, ...args: unknown[]): void {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
    livePage.post('send', channel, args);
  }

  /** Resolves when a browser has loaded the page. Without a browser, it waits forever. */
  load(url: string): Promise<void> {
    this.loadedAddress = this.#address = url;
    pageServer.show(this);
    livePage.post('navigate', '/');
    return new Promise((resolve, reject) => (this.#pendingLoad = { resolve, reject }));
  }

  failToLoad(code: number, description: string): void {
    const url = this.loadedAddress;
    this.emit('did-fail-load', new PreventableEvent(), code, description, url, true, 1, 1);
    this.#pendingLoad?.reject(new Error(`${description} (${code}) loading '${url}'`));
  }

  allowsNavigation(browserUrl: string): boolean {
    const url = fromBrowserAddress(this.loadedAddress, browserUrl);
    const event = Object.assign(new PreventableEvent(), { url, isMainFrame: true });
    this.emit('will-navigate', event, url);
    return !event.defaultPrevented;
  }

  connect(connection: PageConnection): void {
    livePage.connect(connection, {
      address: (url) => (this.#address = fromBrowserAddress(this.loadedAddress, url)),
      loaded: () => {
        this.emit('did-finish-load');
        this.#pendingLoad?.resolve();
      },
      send: (channel, args) =>
        ipcMain.emit(channel, { sender: this, senderFrame: { url: this.#address } }, ...args),
      open: (browserUrl) => {
        const url = fromBrowserAddress(this.loadedAddress, browserUrl);
        if (this.#handleWindowOpen({ url } as HandlerDetails).action === 'allow') openLink(url);
      },
      copied: setClipboard,
    });
  }

  close = (): Promise<void> => livePage.unload('The program has ended.');

  destroy(): void {
    this.#isDestroyed = true;
    this.emit('destroyed');
  }
}
