import { contextBridge, ipcRenderer } from 'electron';
import { MESSAGE_CHANNEL, type Bridge, type MessageToMain, type MessageToPage } from '#common/bridge.ts';
import { isMessageName } from '#common/messages.ts';

type Listener = (payload: unknown) => void;

/** The page's functions that get the notices, by the name of the notice. */
const listeners = new Map<string, Set<Listener>>();
/** The questions that have no reply yet, by the id that the reply will repeat. */
const pendingQuestions = new Map<number, { resolve: Listener; reject: (error: Error) => void }>();
/** Begins with the current time, so that a reloaded page ignores late replies to the questions of the previous page. */
let lastQuestionId = Date.now() * 1000;

ipcRenderer.on(MESSAGE_CHANNEL, (_event, message: MessageToPage) => {
  if ('name' in message) {
    for (const listener of listeners.get(message.name) ?? []) listener(message.payload);
    return;
  }
  const question = pendingQuestions.get(message.reply);
  pendingQuestions.delete(message.reply);
  if ('error' in message) question?.reject(new Error(message.error));
  else question?.resolve(message.payload);
});

const postToMain = (message: MessageToMain): void => ipcRenderer.send(MESSAGE_CHANNEL, message);

/** Throws if there is no such message, before anything is sent. So the error shows where the page made the mistake. */
function checkName(name: string, kind: Parameters<typeof isMessageName>[1]): void {
  if (!isMessageName(name, kind)) throw new Error(`No such ${kind}: ${name}`);
}

/** What the page gets as `window.velkora`. The type `Bridge` describes it. */
const bridge = {
  send(name: string, payload?: unknown) {
    checkName(name, 'request');
    postToMain({ name, payload });
  },
  /** Sends a question. The reply contains the same id, and settles the returned promise. */
  ask(name: string, payload?: unknown) {
    checkName(name, 'question');
    return new Promise((resolve, reject) => {
      const id = ++lastQuestionId;
      pendingQuestions.set(id, { resolve, reject });
      postToMain({ name, payload, id });
    });
  },
  on(name: string, listener: Listener) {
    checkName(name, 'notice');
    const noticeListeners = listeners.get(name) ?? new Set();
    noticeListeners.add(listener);
    listeners.set(name, noticeListeners);
    return () => void noticeListeners.delete(listener);
  },
  versions: { ...process.versions },
};

contextBridge.exposeInMainWorld('velkora', bridge as unknown as Bridge);
