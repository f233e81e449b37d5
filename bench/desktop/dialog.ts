import type { Dialog } from 'electron';

let chosenPath: string | undefined;

/** Sets the file that the user chooses in the next dialog. Without one, the user cancels it. */
export function chooseFile(path: string | undefined): void {
  chosenPath = path;
}

/** Returns the chosen file only once. After that, the user cancels all dialogs. */
function takeChosenPath(): string | undefined {
  const path = chosenPath;
  chosenPath = undefined;
  return path;
}

/** Replaces Electron's dialogs. They end at once, and nothing is shown. */
export const dialog = {
  showErrorBox: (title, content) => console.error(`${title}\n${content}`),
  async showOpenDialog(..._options: unknown[]) {
    const path = takeChosenPath();
    return { canceled: path === undefined, filePaths: path === undefined ? [] : [path] };
  },
  async showSaveDialog(..._options: unknown[]) {
    const path = takeChosenPath();
    return { canceled: path === undefined, filePath: path ?? '' };
  },
} satisfies Pick<Dialog, 'showErrorBox' | 'showOpenDialog' | 'showSaveDialog'>;
