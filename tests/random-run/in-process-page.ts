import { EventEmitter } from 'node:events';
import { PAGE_ORIGIN } from '#main/page/page-address.ts';
import { ipcMain } from '../../bench/desktop/web-contents.ts';

/** How long a message takes between the page and the main side, in ms. */
const MESSAGE_DELAY = 2;

let busyUntil = 0;
/** Makes the page receive no messages for this time, in ms. The player goes on with what the page still shows. */
export const stall = (time: number): void => void (busyUntil = Math.max(busyUntil, Date.now() + time));

/** Emits a copy of a message after a delay, as Electron does between two processes. */
function deliverLater(
  emitter: EventEmitter,
  channel: string,
  event: object,
  message: unknown,
  delay = MESSAGE_DELAY,
): void {
  const copy = structuredClone(message);
  setTimeout(() => emitter.emit(channel, event, copy), delay);
}

/** Emits the messages that arrive in the page. */
const pageMessages = new EventEmitter();

/** The window's page, as the main side sees it. Here, both run in the same process. */
export const page = Object.assign(new EventEmitter(), {
  isDestroyed: () => false,
  send: (channel: string, message: unknown) =>
    deliverLater(pageMessages, channel, {}, message, Math.max(MESSAGE_DELAY, busyUntil - Date.now())),
});

/** Takes the place of Electron's module of this name, with which the page talks to the main side. */
export const ipcRenderer = {
  on: pageMessages.on.bind(pageMessages),
  send: (channel: string, message: unknown) =>
    deliverLater(ipcMain, channel, { sender: page, senderFrame: { url: `${PAGE_ORIGIN}/` } }, message),
};

export const contextBridge = {
  exposeInMainWorld: (name: string, value: unknown) =>
    void Object.assign(globalThis, { window: { [name]: value } }),
};
