import { dirname } from 'node:path';
import {
  BrowserWindow,
  dialog,
  type FileFilter,
  type OpenDialogOptions,
  type SaveDialogOptions,
} from 'electron';

/** Returns the program's window. File dialogs open in front of it, and block the page until they are closed. */
const findWindow = (): BrowserWindow | undefined => BrowserWindow.getAllWindows()[0];

/** The folders where the player has last chosen a file, by the extensions of the file, such as `png,jpg`. */
const lastFolders = new Map<string, string>();

const extensionsIn = ([firstFilter]: FileFilter[]): string => String(firstFilter?.extensions);

/** Makes the dialog open in the folder where the player has last chosen such a file. */
function dialogOptions(filters: FileFilter[]): { filters: FileFilter[]; defaultPath?: string } {
  const defaultPath = lastFolders.get(extensionsIn(filters));
  // Without `defaultPath`, the dialog opens in the download folder.
  return defaultPath ? { filters, defaultPath } : { filters };
}

/** Notes the folder of the chosen file. The next dialog for such files opens there. */
function rememberFolder(filters: FileFilter[], chosenPath: string): void {
  lastFolders.set(extensionsIn(filters), dirname(chosenPath));
}

/** Lets the player choose a file to open. Resolves to its path, or to undefined if the player cancels. */
export async function chooseFile(filters: FileFilter[]): Promise<string | undefined> {
  const window = findWindow();
  const options: OpenDialogOptions = { ...dialogOptions(filters), properties: ['openFile'] };
  const { filePaths } = await (window
    ? dialog.showOpenDialog(window, options)
    : dialog.showOpenDialog(options));
  const [path] = filePaths;
  if (path) rememberFolder(filters, path);
  return path;
}

/** Lets the player choose where to save a file. Resolves to its path, or to undefined if the player cancels. */
export async function chooseSavePath(filters: FileFilter[]): Promise<string | undefined> {
  const window = findWindow();
  const options: SaveDialogOptions = {
    ...dialogOptions(filters),
    properties: ['showOverwriteConfirmation'],
  };
  const { canceled, filePath } = await (window
    ? dialog.showSaveDialog(window, options)
    : dialog.showSaveDialog(options));
  if (canceled) return undefined;
  rememberFolder(filters, filePath);
  return filePath;
}
