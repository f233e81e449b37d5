import type {
  NoticeName,
  PayloadArguments,
  PayloadOf,
  QuestionName,
  ReplyOf,
  RequestName,
} from './messages.ts';

/** The functions and values that the preload script offers to the page as `window.velkora`. */
export interface Bridge {
  /** Sends a request to the main side, which doesn't reply. */
  send<Name extends RequestName>(name: Name, ...payload: PayloadArguments<Name>): void;
  /** Sends a question to the main side. Resolves to the reply, or rejects with the main side's error. */
  ask<Name extends QuestionName>(name: Name, ...payload: PayloadArguments<Name>): Promise<ReplyOf<Name>>;
  /** Listens to a notice of the main side. Returns a function that stops listening. */
  on<Name extends NoticeName>(name: Name, listener: (payload: PayloadOf<Name>) => void): () => void;
  /** The versions of Electron, Chromium, Node and their parts, for the log. */
  readonly versions: Readonly<Record<string, string | undefined>>;
}

/**
 * The IPC channel of all messages. Replies and notices share it, so that the page receives them in the order in which
 * they were sent.
 */
export const MESSAGE_CHANNEL = 'velkora';

/** What the page sends: a request, or a question, which is a request with a reply. */
export interface MessageToMain {
  name: string;
  payload?: unknown;
  /** The id of a question, which the reply repeats. Other requests have none. */
  id?: number;
}

/** What the main side sends: a notice, or a reply. `reply` is the id of the question. `error` says why it failed. */
export type MessageToPage =
  | { name: string; payload?: unknown }
  | { reply: number; payload?: unknown }
  | { reply: number; error: string };
