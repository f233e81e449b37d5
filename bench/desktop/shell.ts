import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Shell } from 'electron';
import { ChromiumWindow } from './chromium-window.ts';

/** The links and files that the program has opened outside its window, oldest first. */
export const opened = { links: [] as string[], files: [] as string[] };

export function openLink(url: string): void {
  opened.links.push(url);
  ChromiumWindow.current?.openTab(url);
}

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
