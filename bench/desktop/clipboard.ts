import type { Clipboard } from 'electron';
import { livePage } from './live-page.ts';

let content = '';

/**
 * The bench's own clipboard, which also works without a browser. While the page has the focus, it keeps this one and
 * the system's the same.
 */
export const clipboard: Pick<Clipboard, 'readText' | 'writeText'> = {
  readText: () => content,
  writeText(text) {
    content = String(text);
    livePage.post('copy', content);
  },
};

/** Call when the user has copied something outside the program. */
export const setClipboard = (text: string): void => void (content = text);
