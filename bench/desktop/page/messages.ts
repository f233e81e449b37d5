import type { Input } from 'electron';

/** What the bench asks the user, ready to be shown. */
export interface Question {
  title: string;
  message: string;
  detail: string;
  /** What was wrong with the last answer. */
  fault?: string;
  buttons: string[];
  /** The button that Enter presses. */
  defaultButton: number;
  /** Present when paths are asked for. */
  path?: { value: string; isMultiple: boolean };
  checkbox?: { label: string; isChecked: boolean };
}

/** `button` counts from 0; without one the user closed the dialog. */
export interface Answer {
  button?: number;
  paths?: string[];
  isChecked?: boolean;
}

/** Messages between the bench and its page: name and arguments. */
export interface FromPage {
  address: [url: string];
  loaded: [];
  /** So many frames have arrived. */
  read: [frames: number];
  send: [channel: string, args: unknown[]];
  invoke: [id: number, channel: string, args: unknown[]];
  open: [url: string, frameName: string, features: string];
  answer: [Answer];
  copied: [text: string];
}

export interface ToPage {
  send: [channel: string, args: unknown[]];
  result: [id: number, value: unknown];
  failure: [id: number, message: string];
  question: [Question | null];
  copy: [text: string];
  navigate: [url: string];
  leave: [reason: string];
}

export type Handlers<Messages> = {
  [Name in keyof Messages]: (...details: Messages[Name] & unknown[]) => void;
};

/** What the page must know before it goes on; it asks and waits for {`isPrevented`}. */
export type Decision = { key: Input } | { navigation: string };

export const paths = {
  preload: '/bench-preload.js',
  socket: '/bench-socket',
  decision: '/bench-decision',
} as const;
