import { dirname } from 'node:path';
import { BrowserWindow, dialog, type FileFilter } from 'electron';

/**
 * Opens a dialog of the system as a child of the program's window. Otherwise it could open behind that window, which
 * would also still take input.
 */
function openOverWindow<Options, Result>(
  openDialog: (options: Options) => Promise<Result>,
  options: Options,
): Promise<Result> {
  const [window] = BrowserWindow.getAllWindows();
  return Reflect.apply(openDialog, dialog, window ? [window, options] : [options]) as Promise<Result>;
}

/** The folders of the files that the player chose last, by the extensions that the dialog offered. */
const lastFolders = new Map<string, string>();

const extensionsOf = ([filter]: FileFilter[]): string => String(filter?.extensions);

/** Opens the dialog in the folder of the last file of this kind. Electron would open it in Downloads each time. */
function optionsFor(filters: FileFilter[]): { filters: FileFilter[]; defaultPath?: string } {
  const defaultPath = lastFolders.get(extensionsOf(filters));
  return defaultPath ? { filters, defaultPath } : { filters };
}

function rememberFolder(filters: FileFilter[], path: string | undefined): void {
  if (path) lastFolders.set(extensionsOf(filters), dirname(path));
}

/** Lets the player choose a file to open. Resolves to its path, or to undefined if the dialog is cancelled. */
export async function chooseFile(filters: FileFilter[]): Promise<string | undefined> {
  const properties: ['openFile'] = ['openFile'];
  const { filePaths } = await openOverWindow(dialog.showOpenDialog, { ...optionsFor(filters), properties });
  rememberFolder(filters, filePaths[0]);
  return filePaths[0];
}

/** Lets the player choose where to save a file. Resolves to the path, or to undefined if the dialog is cancelled. */
export async function chooseSavePath(filters: FileFilter[]): Promise<string | undefined> {
  const properties: ['showOverwriteConfirmation'] = ['showOverwriteConfirmation'];
  const options = { ...optionsFor(filters), properties };
  const { canceled, filePath } = await openOverWindow(dialog.showSaveDialog, options);
  if (canceled) return undefined;
  rememberFolder(filters, filePath);
  return filePath;
}
