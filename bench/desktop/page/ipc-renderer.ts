import type { IpcRenderer } from 'electron';
import { onMessage, post } from './connection.ts';

type Listener = Parameters<IpcRenderer['on']>[1];

const listeners = new Map<string, Listener[]>();

/** Has the members of Electron's object that the program uses. */
export const ipcRenderer = {
  send: (channel: string, ...args: unknown[]): void => post('send', channel, args),
  on(channel: string, listener: Listener): void {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
  },
};

onMessage('send', (channel, args) => {
  const event = { sender: ipcRenderer, ports: [] } as unknown as Parameters<Listener>[0];
  for (const listener of listeners.get(channel) ?? []) listener(event, ...args);
});
