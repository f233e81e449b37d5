import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Shell } from 'electron';
import { ChromiumWindow } from './chromium-window.ts';

/** What the program has opened outside its window, oldest first. */
export const opened = { links: [] as string[], files: [] as string[] };

/** Opens a link of the program. Only a browser that the bench has opened really shows it, in another window. */
export function openLink(url: string): void {
  opened.links.push(url);
  ChromiumWindow.current?.openTab(url);
}

/** Replaces Electron's `shell`, which opens links and folders in other programs. */
export const shell: Pick<Shell, 'openExternal' | 'showItemInFolder'> = {
  async openExternal(url) {
    if (!URL.canParse(url)) throw new Error('Invalid URL');
    openLink(url);
  },
  showItemInFolder(path) {
    opened.files.push(path);
    ChromiumWindow.current?.openTab(pathToFileURL(dirname(path)).href);
  },
};
