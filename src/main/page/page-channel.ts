import { ipcMain, type IpcMainEvent, type WebContents } from 'electron';
import { MESSAGE_CHANNEL, type MessageToMain, type MessageToPage } from '#common/bridge.ts';
import {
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

const requestHandlers = new Map<string, Handler>();
const questionHandlers = new Map<string, Handler>();

/** Sets the handler of a request. The page doesn't wait for its result. */
export function onRequest<Name extends RequestName>(
  name: Name,
  handler: (payload: PayloadOf<Name>, page: WebContents) => unknown,
): void {
  requestHandlers.set(name, handler as Handler);
}

/**
 * Sets the handler of a question: a request that gets a reply. The reply is what the handler returns or resolves to, or
 * the error that it throws.
 */
export function onQuestion<Name extends QuestionName>(
  name: Name,
  handler: (payload: PayloadOf<Name>, page: WebContents) => ReplyOf<Name> | Promise<ReplyOf<Name>>,
): void {
  questionHandlers.set(name, handler as Handler);
}

/** The page in the program's window. Undefined while there is no window. */
let windowPage: WebContents | undefined;

export const setWindowPage = (page: WebContents | undefined): void => void (windowPage = page);

/** Sends a notice to the page in the program's window. Does nothing while there is no window. */
export function notifyWindowPage<Name extends NoticeName>(
  name: Name,
  ...payload: PayloadArguments<Name>
): void {
  if (windowPage) notifyPage(windowPage, name, ...payload);
}

export function notifyPage<Name extends NoticeName>(
  page: WebContents,
  name: Name,
  ...[payload]: PayloadArguments<Name>
): void {
  post(page, { name, payload });
}

const post = (page: WebContents, message: MessageToPage): void => {
  if (!page.isDestroyed()) page.send(MESSAGE_CHANNEL, message);
};

/** Passes a message of the page to its handler. Only questions have an id, which their reply needs. */
async function receive(event: IpcMainEvent, { name, payload, id }: MessageToMain): Promise<void> {
  const url = event.senderFrame?.url;
  const isOwnPage = url?.startsWith(`${PAGE_ORIGIN}/`);
  if (!isOwnPage) {
    log.warn('message from a foreign page dropped', url);
    return;
  }
  if (id !== undefined) return answerQuestion(event.sender, { name, payload, id });
  const handler = requestHandlers.get(name);
  if (handler) await handler(payload, event.sender);
  else log.warn('message without a handler', name);
}

async function answerQuestion(
  page: WebContents,
  { name, payload, id }: MessageToMain & { id: number },
): Promise<void> {
  try {
    const handler = questionHandlers.get(name);
    if (!handler) throw new Error(`No answer to ${name}`);
    post(page, { reply: id, payload: await handler(payload, page) });
  } catch (error) {
    log.error('question failed', name, error);
    post(page, { reply: id, error: error instanceof Error ? error.message : String(error) });
  }
}

/** Makes the messages of pages reach their handlers. Call once, before the page loads. */
export const listenToPage = (): void => void ipcMain.on(MESSAGE_CHANNEL, receive);
