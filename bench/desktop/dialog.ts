import type { Dialog } from 'electron';

let nextPath: string | undefined;

/** Sets the file that the user picks in the next file dialog. Undefined cancels that dialog. */
export const chooseFile = (path: string | undefined): void => void (nextPath = path);

function takePath(): string | undefined {
  const path = nextPath;
  nextPath = undefined;
  return path;
}

export const dialog = {
  showErrorBox: (title, content) => console.error(`${title}\n${content}`),
  async showOpenDialog(..._options: unknown[]) {
    const path = takePath();
    return { canceled: path === undefined, filePaths: path === undefined ? [] : [path] };
  },
  async showSaveDialog(..._options: unknown[]) {
    const path = takePath();
    return { canceled: path === undefined, filePath: path ?? '' };
  },
} satisfies Pick<Dialog, 'showErrorBox' | 'showOpenDialog' | 'showSaveDialog'>;
