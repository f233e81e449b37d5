import type {
  NoticeName,
  PayloadArguments,
  PayloadOf,
  QuestionName,
  ReplyOf,
  RequestName,
} from './messages.ts';

/** All that the page can use besides the browser's own functions. The preload script offers it as `window.velkora`. */
export interface Bridge {
  /** Sends a request to the main side, which doesn't reply. */
  send<Name extends RequestName>(name: Name, ...payload: PayloadArguments<Name>): void;
  /** Resolves to the main side's reply, or rejects with its error. */
  ask<Name extends QuestionName>(name: Name, ...payload: PayloadArguments<Name>): Promise<ReplyOf<Name>>;
  /** Listens to a notice of the main side. Returns a function that stops listening. */
  on<Name extends NoticeName>(name: Name, listener: (payload: PayloadOf<Name>) => void): () => void;
  /** Versions of the platform's components, for the log. */
  readonly versions: Readonly<Record<string, string | undefined>>;
}

/**
 * The one IPC channel for all messages, in both directions. Replies use it too, so a reply never overtakes the notices
 * that were sent before it.
 */
export const CHANNEL = 'velkora';

/** A request or a question of the page. */
export interface MessageToMain {
  name: string;
  payload?: unknown;
  /** Only questions have an id. Their reply repeats it. */
  id?: number;
}

/** A notice, or the reply to the question whose id is `reply`. */
export type MessageToPage =
  | { name: string; payload?: unknown }
  | { reply: number; payload?: unknown }
  | { reply: number; error: string };
