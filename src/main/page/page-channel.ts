import { ipcMain, type IpcMainEvent, type WebContents } from 'electron';
import { CHANNEL, type MessageToMain, type MessageToPage } from '#common/bridge.ts';
import {
  isMessage,
  type NoticeName,
  type PayloadArguments,
  type PayloadOf,
  type QuestionName,
  type ReplyOf,
  type RequestName,
} from '#common/messages.ts';
import { log } from '../support/log.ts';
import { PAGE_ORIGIN } from './page-address.ts';

type Handler = (payload: unknown, page: WebContents) => unknown;

/** By the names of their messages. */
const handlers = new Map<string, Handler>();

/** Sets the handler of a request, which gets no reply. Each request has one handler, and a later one replaces it. */
export function onRequest<Name extends RequestName>(
  name: Name,
  handler: (payload: PayloadOf<Name>, page: WebContents) => unknown,
): void {
  handlers.set(name, handler as Handler);
}

/** Sets the handler of a question. The page receives what it returns or resolves to, or the error that it throws. */
export function onQuestion<Name extends QuestionName>(
  name: Name,
  handler: (payload: PayloadOf<Name>, page: WebContents) => ReplyOf<Name> | Promise<ReplyOf<Name>>,
): void {
  handlers.set(name, handler as Handler);
}

let windowPage: WebContents | undefined;

/** Sets the page that receives the notices of `notifyWindowPage`. */
export const setWindowPage = (page: WebContents | undefined): void => void (windowPage = page);

/** Sends a notice to the page in the program's window. Does nothing without a window. */
export function notifyWindowPage<Name extends NoticeName>(
  name: Name,
  ...payload: PayloadArguments<Name> | []
): void {
  if (windowPage) notifyPage(windowPage, name, ...payload);
}

export function notifyPage<Name extends NoticeName>(
  page: WebContents,
  name: Name,
  ...[payload]: PayloadArguments<Name> | []
): void {
  post(page, { name, payload });
}

const post = (page: WebContents, message: MessageToPage): void => {
  if (!page.isDestroyed()) page.send(CHANNEL, message);
};

async function receive(event: IpcMainEvent, message: MessageToMain): Promise<void> {
  const { name, payload, id } = message;
  if (!event.senderFrame?.url.startsWith(`${PAGE_ORIGIN}/`)) {
    log.warn('message from a foreign page dropped', event.senderFrame?.url);
    return;
  }
  const isQuestion = id !== undefined;
  const handler = isMessage(name, isQuestion ? 'question' : 'request') ? handlers.get(name) : undefined;
  if (!isQuestion) {
    if (!handler) log.warn('message without a handler', name);
    await handler?.(payload, event.sender);
    return;
  }
  try {
    if (!handler) throw new Error(`No answer to ${name}`);
    post(event.sender, { reply: id, payload: await handler(payload, event.sender) });
  } catch (error) {
    log.error('question failed', name, error);
    post(event.sender, { reply: id, error: error instanceof Error ? error.message : String(error) });
  }
}

/** Starts to receive the page's messages. Call once, before the page loads. */
export const listenToPage = (): void => void ipcMain.on(CHANNEL, receive);
