import { EventEmitter } from 'node:events';
import { PAGE_ORIGIN } from '#main/page/page-address.ts';
import { ipcMain } from '../../bench/desktop/web-contents.ts';

/** Messages take so long between the two sides, in milliseconds. */
const WAY = 2;

let busyUntil = 0;
/** The page takes nothing for so long, while the player goes on with what it shows. */
export const stall = (time: number): void => void (busyUntil = Math.max(busyUntil, Date.now() + time));

function deliver(emitter: EventEmitter, channel: string, event: object, message: unknown, wait = WAY): void {
  const copy = structuredClone(message);
  setTimeout(() => emitter.emit(channel, event, copy), wait);
}

const pageSide = new EventEmitter();

/** The page, as the main side sees it. */
export const page = Object.assign(new EventEmitter(), {
  isDestroyed: () => false,
  send: (channel: string, message: unknown) =>
    deliver(pageSide, channel, {}, message, Math.max(WAY, busyUntil - Date.now())),
});

export const ipcRenderer = {
  on: pageSide.on.bind(pageSide),
  send: (channel: string, message: unknown) =>
    deliver(ipcMain, channel, { sender: page, senderFrame: { url: `${PAGE_ORIGIN}/` } }, message),
};

export const contextBridge = {
  exposeInMainWorld: (name: string, value: unknown) =>
    void Object.assign(globalThis, { window: { [name]: value } }),
};
