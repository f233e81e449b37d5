import type { Clipboard } from 'electron';
import { livePage } from './live-page.ts';

let held = '';

/** Its own, so that it works without a browser; a page with the focus keeps it level with the system's. */
export const clipboard: Pick<Clipboard, 'readText' | 'writeText'> = {
  readText: () => held,
  writeText(text) {
    held = String(text);
    livePage.post('copy', held);
  },
};

/** The user copied something outside the program. */
export const fillClipboard = (text: string): void => void (held = text);
