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

function openFolder(path: string, folder: string): void {
  opened.files.push(path);
  RealWindow.current?.openTab(pathToFileURL(folder).href);
}

export const shell: Pick<Shell, 'openExternal' | 'openPath' | 'showItemInFolder'> = {
  async openExternal(url) {
    if (!URL.canParse(url)) throw new Error('Invalid URL');
    openLink(url);
  },
  async openPath(path) {
    openFolder(path, path);
    return '';
  },
  showItemInFolder: (path) => openFolder(path, dirname(path)),
};
