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

/** The members of Electron's class that the program uses. */
type ProvidedMember =
  'id' | 'isDestroyed' | 'openDevTools' | 'send' | 'setWindowOpenHandler' | 'setZoomFactor';
type WindowOpenHandler = Parameters<ElectronContents['setWindowOpenHandler']>[0];

/** Emits the messages of the page, by their channels. */
export const ipcMain = new EventEmitter();

let lastId = 0;

/** The page of a window. Any browser can load it, but only one at a time. */
export class WebContents extends EventEmitter implements Pick<ElectronContents, ProvidedMember> {
  readonly id = ++lastId;
  readonly session = session.defaultSession;
  /** The path of the preload script, or ''. */
  readonly preload: string;
  readonly icon: string;
  /** The address that the program has loaded. The page may have navigated since. */
  loadedAddress = '';
  #currentAddress = '';
  /** Settles the promise that `load` has returned last. */
  #pendingLoad: { resolve(): void; reject(error: Error): void } | undefined;
  #isDestroyed = false;
  #handleWindowOpen: WindowOpenHandler = () => ({ action: 'allow' });

  constructor({ webPreferences, icon }: BrowserWindowConstructorOptions) {
    super();
    this.preload = webPreferences?.preload ?? '';
    this.icon = String(icon ?? '');
  }

  isDestroyed = (): boolean => this.#isDestroyed;
  setWindowOpenHandler = (handler: WindowOpenHandler): void => {
    this.#handleWindowOpen = handler;
  };
  /** The zoom of a browser can't be set from outside. */
  setZoomFactor = (): void => undefined;
  openDevTools = (): void => ChromiumWindow.current?.openDevTools();

  send(channel: string, ...args: unknown[]): void {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
    livePage.post('send', channel, args);
  }

  /** Sets the address of the page. Resolves when a browser has loaded the page, and never without a browser. */
  load(url: string): Promise<void> {
    this.loadedAddress = url;
    this.#currentAddress = url;
    pageServer.serve(this);
    livePage.post('navigate', '/');
    return new Promise((resolve, reject) => {
      this.#pendingLoad = { resolve, reject };
    });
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

  /** Connects the page in a browser with the program, which then gets the page's messages. */
  connect(connection: PageConnection): void {
    // `page/messages.ts` explains these messages.
    livePage.connect(connection, {
      address: (browserUrl) => {
        this.#currentAddress = fromBrowserAddress(this.loadedAddress, browserUrl);
      },
      loaded: () => {
        this.emit('did-finish-load');
        this.#pendingLoad?.resolve();
      },
      send: (channel, args) =>
        ipcMain.emit(channel, { sender: this, senderFrame: { url: this.#currentAddress } }, ...args),
      open: (browserUrl) => {
        const url = fromBrowserAddress(this.loadedAddress, browserUrl);
        const { action } = this.#handleWindowOpen({ url } as HandlerDetails);
        if (action === 'allow') openLink(url);
      },
      clipboardText: setClipboard,
    });
  }

  /** Unloads the page, whose browser stays open. */
  close = (): Promise<void> => livePage.unload('The program has ended.');

  /** Call this when the window has closed. */
  destroy(): void {
    this.#isDestroyed = true;
    this.emit('destroyed');
  }
}
