import { EventEmitter } from 'node:events';
import type { HandlerDetails, WebContents as ElectronContents } from 'electron';
import type { WebSocket } from 'ws';
import { fillClipboard } from './clipboard.ts';
import { ipcMain } from './ipc-main.ts';
import { livePage } from './live-page.ts';
import { loadError, netErrorName } from './net-error.ts';
import { fromBrowser } from './page-address.ts';
import { PageLink } from './page-link.ts';
import type { Decision, FromPage, Handlers } from './page/messages.ts';
import { PreventableEvent } from './preventable-event.ts';
import { answerFirst } from './questions.ts';
import { RealWindow } from './real-window.ts';
import { openLink } from './shell.ts';
import { session } from './web-request.ts';

type Provided = 'getURL' | 'id' | 'isDestroyed' | 'openDevTools' | 'send' | 'setWindowOpenHandler';
type OpenHandler = Parameters<ElectronContents['setWindowOpenHandler']>[0];

let lastId = 0;

/** A window's page. It lives in whichever browser opens the bench's address, one document at a time. */
export class WebContents extends EventEmitter implements Pick<ElectronContents, Provided> {
  readonly id = ++lastId;
  readonly session = session.defaultSession;
  /** What the program asked for; the page itself may have moved on. */
  loadedAddress = '';
  hasOpenedDevTools = false;
  #address = '';
  #loading: { resolve(): void; reject(error: Error): void } | undefined;
  #isDestroyed = false;
  #allowsWindow: OpenHandler = () => ({ action: 'allow' });

  isDestroyed = (): boolean => this.#isDestroyed;
  getURL = (): string => this.#address;
  setWindowOpenHandler = (handler: OpenHandler): void => void (this.#allowsWindow = handler);

  send(channel: string, ...args: unknown[]): void {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
    livePage.post('send', channel, args);
  }

  openDevTools(): void {
    this.hasOpenedDevTools = true;
    RealWindow.current?.openDevTools();
    this.emit('devtools-opened');
  }

  /** Settles once a browser has the page, and waits for one as long as it takes. */
  load(url: string): Promise<void> {
    this.loadedAddress = this.#address = url;
    livePage.post('navigate', '/');
    return new Promise((resolve, reject) => (this.#loading = { resolve, reject }));
  }

  failToLoad(code: number): void {
    const url = this.loadedAddress;
    this.emit('did-fail-load', new PreventableEvent(), code, netErrorName(code), url, true, 1, 1);
    this.#loading?.reject(loadError(code, url));
  }

  connect(socket: WebSocket): void {
    const link: PageLink = new PageLink(socket, {
      ...this.#handlers,
      invoke: (id, channel, args) => void this.#answer(link, id, channel, args),
    });
    livePage.connect(link);
  }

  /** The page holds an event back until this answers. */
  isPrevented(decision: Decision): boolean {
    const event = new PreventableEvent();
    if ('key' in decision) {
      this.emit('before-input-event', event, decision.key);
    } else {
      const url = fromBrowser(this.loadedAddress, decision.navigation);
      this.emit('will-navigate', Object.assign(event, { url, isMainFrame: true }), url);
    }
    return event.defaultPrevented;
  }

  close = (): Promise<void> => livePage.leave('The program has ended.');

  destroy(): void {
    this.#isDestroyed = true;
    livePage.cut();
    this.emit('destroyed');
  }

  readonly #handlers: Omit<Handlers<FromPage>, 'invoke' | 'read'> = {
    address: (url) => (this.#address = fromBrowser(this.loadedAddress, url)),
    loaded: () => {
      this.emit('did-finish-load');
      this.#loading?.resolve();
    },
    send: (channel, args) => ipcMain.receive(this, channel, args),
    open: (url, frameName, features) => {
      const details = {
        url: fromBrowser(this.loadedAddress, url),
        frameName,
        features,
        disposition: 'new-window',
      };
      if (this.#allowsWindow(details as HandlerDetails).action === 'allow') openLink(details.url);
    },
    answer: answerFirst,
    copied: fillClipboard,
  };

  async #answer(link: PageLink, id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      link.post('result', id, await ipcMain.answer(this, channel, args));
    } catch (error) {
      link.post('failure', id, `Error invoking remote method '${channel}': ${error}`);
    }
  }
}
