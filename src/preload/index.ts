import { contextBridge, ipcRenderer } from 'electron';
import { CHANNEL, type Bridge, type MessageToMain, type MessageToPage } from '#common/bridge.ts';
import { isMessage } from '#common/messages.ts';

type Listener = (payload: unknown) => void;

/** By the names of their notices. */
const listeners = new Map<string, Set<Listener>>();
/** The questions that have no reply yet, by their ids. */
const pendingQuestions = new Map<number, { resolve: Listener; reject: (error: Error) => void }>();
/** Begins with the time, so that ids differ after a reload. Late replies to the page before are then ignored. */
let lastQuestionId = Date.now() * 1000;

ipcRenderer.on(CHANNEL, (_event, message: MessageToPage) => {
  if ('name' in message) {
    for (const listener of listeners.get(message.name) ?? []) listener(message.payload);
    return;
  }
  const question = pendingQuestions.get(message.reply);
  pendingQuestions.delete(message.reply);
  if ('error' in message) question?.reject(new Error(message.error));
  else question?.resolve(message.payload);
});

const post = (message: MessageToMain): void => ipcRenderer.send(CHANNEL, message);

/** Throws if there is no message of this name and kind. */
function checkName(name: string, kind: Parameters<typeof isMessage>[1]): void {
  if (!isMessage(name, kind)) throw new Error(`No such ${kind}: ${name}`);
}

const bridge = {
  send(name: string, payload?: unknown) {
    checkName(name, 'request');
    post({ name, payload });
  },
  ask(name: string, payload?: unknown) {
    checkName(name, 'question');
    return new Promise((resolve, reject) => {
      const id = ++lastQuestionId;
      pendingQuestions.set(id, { resolve, reject });
      post({ name, payload, id });
    });
  },
  on(name: string, listener: Listener) {
    checkName(name, 'notice');
    const noticeListeners = listeners.get(name) ?? new Set();
    listeners.set(name, noticeListeners.add(listener));
    return () => void noticeListeners.delete(listener);
  },
  versions: { ...process.versions },
};

contextBridge.exposeInMainWorld('velkora', bridge as unknown as Bridge);
