import { EventEmitter } from 'node:events';
import { PAGE_ORIGIN } from '#main/page/page-address.ts';
import { ipcMain } from '../../bench/desktop/web-contents.ts';

/** Messages take so long between the two sides, in milliseconds. */
const WAY = 2;

type Message = [channel: string, message: unknown];

const after = (deliver: (...message: Message) => unknown) => (channel: string, message: unknown) => {
  const copy = structuredClone(message);
  setTimeout(() => deliver(channel, copy), WAY);
};

const pageSide = new EventEmitter();

/** The page, as the main side sees it. */
export const page = Object.assign(new EventEmitter(), {
  isDestroyed: () => false,
  send: after((channel, message) => pageSide.emit(channel, {}, message)),
});

export const ipcRenderer = {
  on: pageSide.on.bind(pageSide),
  send: after((channel, message) =>
    ipcMain.emit(channel, { sender: page, senderFrame: { url: `${PAGE_ORIGIN}/` } }, message),
  ),
};

export const contextBridge = {
  exposeInMainWorld: (name: string, value: unknown) =>
    void Object.assign(globalThis, { window: { [name]: value } }),
};
