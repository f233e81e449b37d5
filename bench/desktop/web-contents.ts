import { EventEmitter } from 'node:events';
import type {
  BrowserWindowConstructorOptions,
  HandlerDetails,
  WebContents as ElectronContents,
} from 'electron';
import { fillClipboard } from './clipboard.ts';
import { livePage, type Connection } from './live-page.ts';
import { fromBrowser } from './page-address.ts';
import { pageServer } from './page-server.ts';
import { PreventableEvent } from './preventable-event.ts';
import { RealWindow } from './real-window.ts';
import { openLink } from './shell.ts';
import { session } from './web-request.ts';

type Provided = 'id' | 'isDestroyed' | 'openDevTools' | 'send' | 'setWindowOpenHandler' | 'setZoomFactor';
type OpenHandler = Parameters<ElectronContents['setWindowOpenHandler']>[0];

/** Hears what pages send. */
export const ipcMain = new EventEmitter();

let lastId = 0;

/** A window's page. It lives in whichever browser opens the bench's address, one document at a time. */
export class WebContents extends EventEmitter implements Pick<ElectronContents, Provided> {
  readonly id = ++lastId;
  readonly session = session.defaultSession;
  readonly preload: string;
  readonly icon: string;
  /** What the program asked for; the page itself may have moved on. */
  loadedAddress = '';
  #address = '';
  #loading: { resolve(): void; reject(error: Error): void } | undefined;
  #isDestroyed = false;
  #allowsWindow: OpenHandler = () => ({ action: 'allow' });

  constructor({ webPreferences, icon }: BrowserWindowConstructorOptions) {
    super();
    this.preload = webPreferences?.preload ?? '';
    this.icon = String(icon ?? '');
  }

  isDestroyed = (): boolean => this.#isDestroyed;
  setWindowOpenHandler = (handler: OpenHandler): void => void (this.#allowsWindow = handler);
  /** A browser can't be told from outside. */
  setZoomFactor = (): void => undefined;
  openDevTools = (): void => RealWindow.current?.openDevTools();

  send(channel: string, ...args: unknown[]): void {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
    livePage.post('send', channel, args);
  }

  /** Settles once a browser has the page, and waits for one as long as it takes. */
  load(url: string): Promise<void> {
    this.loadedAddress = this.#address = url;
    pageServer.show(this);
    livePage.post('navigate', '/');
    return new Promise((resolve, reject) => (this.#loading = { resolve, reject }));
  }

  failToLoad(code: number, description: string): void {
    const url = this.loadedAddress;
    this.emit('did-fail-load', new PreventableEvent(), code, description, url, true, 1, 1);
    this.#loading?.reject(new Error(`${description} (${code}) loading '${url}'`));
  }

  allowsNavigation(browserUrl: string): boolean {
    const url = fromBrowser(this.loadedAddress, browserUrl);
    const event = Object.assign(new PreventableEvent(), { url, isMainFrame: true });
    this.emit('will-navigate', event, url);
    return !event.defaultPrevented;
  }

  connect(connection: Connection): void {
    livePage.connect(connection, {
      address: (url) => (this.#address = fromBrowser(this.loadedAddress, url)),
      loaded: () => {
        this.emit('did-finish-load');
        this.#loading?.resolve();
      },
      send: (channel, args) =>
        ipcMain.emit(channel, { sender: this, senderFrame: { url: this.#address } }, ...args),
      open: (browserUrl) => {
        const url = fromBrowser(this.loadedAddress, browserUrl);
        if (this.#allowsWindow({ url } as HandlerDetails).action === 'allow') openLink(url);
      },
      copied: fillClipboard,
    });
  }

  close = (): Promise<void> => livePage.leave('The program has ended.');

  destroy(): void {
    this.#isDestroyed = true;
    this.emit('destroyed');
  }
}
