/** Messages between the bench and its page: name and arguments. */
export interface FromPage {
  address: [url: string];
  loaded: [];
  send: [channel: string, args: unknown[]];
  open: [url: string];
  copied: [text: string];
}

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

/** A document opens both sockets with the same key in their addresses. */
export const paths = {
  fromPage: '/bench-from-page',
  toPage: '/bench-to-page',
  /** Takes an address, and refuses the request when the page may not go there. */
  navigation: '/bench-navigation',
} as const;
