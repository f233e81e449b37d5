import { contextBridge, ipcRenderer } from 'electron';
import { CHANNEL, type Bridge, type ToMain, type ToPage } from '#common/bridge.ts';
import { isMessage } from '#common/messages.ts';

type Listener = (payload: unknown) => void;

const listeners = new Map<string, Set<Listener>>();
const waiting = new Map<number, { resolve: Listener; reject: (error: Error) => void }>();
/** Starts anew with every load of the page, so that a late reply to the old page answers nothing. */
let lastId = Date.now() * 1000;

ipcRenderer.on(CHANNEL, (_event, message: ToPage) => {
  if ('name' in message) {
    for (const listener of listeners.get(message.name) ?? []) listener(message.payload);
    return;
  }
  const question = waiting.get(message.reply);
  waiting.delete(message.reply);
  if ('error' in message) question?.reject(new Error(message.error));
  else question?.resolve(message.payload);
});

const post = (message: ToMain): void => ipcRenderer.send(CHANNEL, message);

function demand(name: string, kind: Parameters<typeof isMessage>[1]): void {
  if (!isMessage(name, kind)) throw new Error(`No such ${kind}: ${name}`);
}

const bridge = {
  send(name: string, payload?: unknown) {
    demand(name, 'request');
    post({ name, payload });
  },
  ask(name: string, payload?: unknown) {
    demand(name, 'question');
    return new Promise((resolve, reject) => {
      const id = ++lastId;
      waiting.set(id, { resolve, reject });
      post({ name, payload, id });
    });
  },
  on(name: string, listener: Listener) {
    demand(name, 'notice');
    const known = listeners.get(name) ?? new Set();
    listeners.set(name, known.add(listener));
    return () => void known.delete(listener);
  },
  versions: { ...process.versions },
};

contextBridge.exposeInMainWorld('velkora', bridge as unknown as Bridge);
