import type { IpcRenderer } from 'electron';
import { onMessage, post } from './connection.ts';

type Listener = Parameters<IpcRenderer['on']>[1];
type Event = Parameters<Listener>[0];

const listeners = new Map<string, Set<Listener>>();
const invoked = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
let lastId = 0;

class PageMessages implements Pick<IpcRenderer, 'send' | 'invoke'> {
  send(channel: string, ...args: unknown[]): void {
    post('send', channel, args);
  }

  invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++lastId;
      post('invoke', id, channel, args);
      invoked.set(id, { resolve, reject });
    });
  }

  on(channel: string, listener: Listener): this {
    const known = listeners.get(channel) ?? new Set();
    listeners.set(channel, known.add(listener));
    return this;
  }

  off(channel: string, listener: Listener): this {
    listeners.get(channel)?.delete(listener);
    return this;
  }

  addListener = this.on;
  removeListener = this.off;

  removeAllListeners(channel: string): this {
    listeners.delete(channel);
    return this;
  }
}

export const ipcRenderer = new PageMessages();

onMessage('send', (channel, args) => {
  const event = { sender: ipcRenderer, ports: [] } as unknown as Event;
  for (const listener of [...(listeners.get(channel) ?? [])]) listener(event, ...args);
});
onMessage('result', (id, value) => {
  invoked.get(id)?.resolve(value);
  invoked.delete(id);
});
onMessage('failure', (id, message) => {
  invoked.get(id)?.reject(new Error(message));
  invoked.delete(id);
});
