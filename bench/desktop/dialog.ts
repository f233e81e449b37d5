import type { Dialog } from 'electron';

let chosen: string | undefined;

/** The user picks this file in the next dialog that asks for one; without it, none. */
export const chooseFile = (path: string | undefined): void => void (chosen = path);

function take(): string | undefined {
  const path = chosen;
  chosen = undefined;
  return path;
}

export const dialog = {
  showErrorBox: (title, content) => console.error(`${title}\n${content}`),
  async showOpenDialog(..._options: unknown[]) {
    const path = take();
    return { canceled: path === undefined, filePaths: path === undefined ? [] : [path] };
  },
  async showSaveDialog(..._options: unknown[]) {
    const path = take();
    return { canceled: path === undefined, filePath: path ?? '' };
  },
} satisfies Pick<Dialog, 'showErrorBox' | 'showOpenDialog' | 'showSaveDialog'>;
