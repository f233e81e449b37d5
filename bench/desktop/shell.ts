import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Shell } from 'electron';
import { RealWindow } from './real-window.ts';

/** What left the program for the user to see, oldest first. */
export const opened = { links: [] as string[], files: [] as string[] };

export function openLink(url: string): void {
  opened.links.push(url);
  RealWindow.current?.openTab(url);
}

export const shell: Pick<Shell, 'openExternal' | 'showItemInFolder'> = {
  async openExternal(url) {
    if (!URL.canParse(url)) throw new Error('Invalid URL');
    openLink(url);
  },
  showItemInFolder(path) {
    opened.files.push(path);
    RealWindow.current?.openTab(pathToFileURL(dirname(path)).href);
  },
};
