/** The messages that the page sends to the bench: their names and arguments. */
export interface FromPage {
  address: [url: string];
  loaded: [];
  send: [channel: string, args: unknown[]];
  open: [url: string];
  copied: [text: string];
}

/** The messages that the bench sends to the page. `send` and `copy` come from the program, the others control the page. */
export interface ToPage {
  send: [channel: string, args: unknown[]];
  copy: [text: string];
  navigate: [url: string];
  leave: [reason: string];
  seen: [isSeen: boolean];
}

export type Handlers<Messages> = {
  [Name in keyof Messages]: (...details: Messages[Name] & unknown[]) => void;
};

/**
 * The server's paths for the page scripts. A document opens both sockets with the same key in their addresses, so that
 * the server can match them.
 */
export const paths = {
  fromPage: '/bench-from-page',
  toPage: '/bench-to-page',
  /** Takes an address, and responds with an error status if the page may not navigate there. */
  navigation: '/bench-navigation',
} as const;
