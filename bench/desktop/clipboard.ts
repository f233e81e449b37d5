import type { Clipboard } from 'electron';
import { livePage } from './live-page.ts';

let content = '';

/** Replaces Electron's clipboard. While the page has the focus, it keeps this clipboard and the system's the same. */
export const clipboard: Pick<Clipboard, 'readText' | 'writeText'> = {
  readText: () => content,
  writeText(text) {
    content = String(text);
    livePage.post('writeClipboard', content);
  },
};

/** Call this when the page or another program has copied a text. */
export function setClipboard(text: string): void {
  content = text;
}
