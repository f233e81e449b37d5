import type {
  NoticeName,
  PayloadArguments,
  PayloadOf,
  QuestionName,
  ReplyOf,
  RequestName,
} from './messages.ts';

/** All that the page can reach of the platform. The preload script offers it as `window.velkora`. */
export interface Bridge {
  send<Name extends RequestName>(name: Name, ...payload: PayloadArguments<Name>): void;
  ask<Name extends QuestionName>(name: Name, ...payload: PayloadArguments<Name>): Promise<ReplyOf<Name>>;
  /** Returns a function that stops listening. */
  on<Name extends NoticeName>(name: Name, listener: (payload: PayloadOf<Name>) => void): () => void;
  /** Versions of the platform's components, for the log. */
  readonly versions: Readonly<Record<string, string | undefined>>;
}

/**
 * Both directions use this one channel. Replies travel on it too, so a reply never overtakes
 * the notices that were sent before it.
 */
export const CHANNEL = 'velkora';

export interface ToMain {
  name: string;
  payload?: unknown;
  /** Present when a reply is expected. */
  id?: number;
}

export type ToPage =
  | { name: string; payload?: unknown }
  | { reply: number; payload?: unknown }
  | { reply: number; error: string };
