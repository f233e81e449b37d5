import { ipcMain, type IpcMainEvent, type WebContents } from 'electron';
import { CHANNEL, type ToMain, type ToPage } from '#common/bridge.ts';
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

const handlers = new Map<string, Handler>();

/** Handles a one-way message of the page. A name has one handler; a later one replaces it. */
export function onRequest<Name extends RequestName>(
  name: Name,
  handler: (payload: PayloadOf<Name>, page: WebContents) => unknown,
): void {
  handlers.set(name, handler as Handler);
}

/** Answers a message that expects a reply; a promise is awaited, and a failure reaches the asker. */
export function onQuestion<Name extends QuestionName>(
  name: Name,
  handler: (payload: PayloadOf<Name>, page: WebContents) => ReplyOf<Name> | Promise<ReplyOf<Name>>,
): void {
  handlers.set(name, handler as Handler);
}

let windowPage: WebContents | undefined;

/** The page that hears what drivers and updates announce. */
export const setWindowPage = (page: WebContents | undefined): void => void (windowPage = page);

export function tellPage<Name extends NoticeName>(name: Name, ...payload: PayloadArguments<Name> | []): void {
  if (windowPage) notify(windowPage, name, ...payload);
}

export function notify<Name extends NoticeName>(
  page: WebContents,
  name: Name,
  ...[payload]: PayloadArguments<Name> | []
): void {
  post(page, { name, payload });
}

const post = (page: WebContents, message: ToPage): void => {
  if (!page.isDestroyed()) page.send(CHANNEL, message);
};

async function receive(event: IpcMainEvent, message: ToMain): Promise<void> {
  const { name, payload, id } = message;
  if (!event.senderFrame?.url.startsWith(`${PAGE_ORIGIN}/`)) {
    log.warn('message from a foreign page dropped', event.senderFrame?.url);
    return;
  }
  const handler = isMessage(name, id === undefined ? 'request' : 'question') ? handlers.get(name) : undefined;
  if (id === undefined) {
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

/** Call once, before the page loads. */
export const listenToPage = (): void => void ipcMain.on(CHANNEL, receive);
