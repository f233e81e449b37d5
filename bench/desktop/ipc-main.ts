import { EventEmitter } from 'node:events';
import type { IpcMain } from 'electron';
import type { WebContents } from './web-contents.ts';

type Handler = Parameters<IpcMain['handle']>[1];

const handlers = new Map<string, Handler>();

function eventFrom(sender: WebContents) {
  const senderFrame = { url: sender.getURL(), top: null, parent: null, processId: 1, routingId: 1 };
  const reply = (channel: string, ...args: unknown[]): void => sender.send(channel, ...args);
  return { type: 'frame', sender, senderFrame, processId: 1, frameId: 1, ports: [], reply };
}

class MainMessages extends EventEmitter implements Pick<IpcMain, 'handle' | 'handleOnce' | 'removeHandler'> {
  handle(channel: string, handler: Handler): void {
    if (handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`);
    handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: Handler): void {
    this.handle(channel, (event, ...args) => {
      this.removeHandler(channel);
      return handler(event, ...args);
    });
  }

  removeHandler(channel: string): void {
    handlers.delete(channel);
  }

  receive(sender: WebContents, channel: string, args: unknown[]): void {
    this.emit(channel, eventFrom(sender), ...args);
  }

  async answer(sender: WebContents, channel: string, args: unknown[]): Promise<unknown> {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    return handler(eventFrom(sender) as unknown as Parameters<Handler>[0], ...args);
  }
}

export const ipcMain = new MainMessages().setMaxListeners(0);
