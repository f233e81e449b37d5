/** Sent by the page to the bench. */
export interface FromPage {
  address: [url: string];
  loaded: [];
  /** The page sends something to the program through `ipcRenderer`. */
  send: [channel: string, args: unknown[]];
  /** The page wants to open this address in a new window. */
  open: [url: string];
  /** The system's clipboard has this text. */
  clipboardText: [text: string];
}

/** Sent by the bench to the page. */
export interface ToPage {
  send: [channel: string, args: unknown[]];
  /** The program copies this text to the clipboard. */
  writeClipboard: [text: string];
  navigate: [url: string];
  /** The page must unload. The browser then only shows this reason. */
  unload: [reason: string];
  /** False while the program's window is minimised. */
  visible: [isVisible: boolean];
}

/** A function for each message, which takes its arguments. */
export type Handlers<Messages> = {
  [Name in keyof Messages]: (...details: Messages[Name] & unknown[]) => void;
};

/** The page server handles requests for these paths itself, and doesn't pass them on to the program. */
export const paths = {
  fromPage: '/bench-from-page',
  toPage: '/bench-to-page',
  /** Takes an address, and responds with an error if the page may not navigate there. */
  navigation: '/bench-navigation',
} as const;
