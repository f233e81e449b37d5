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

/** Lets the player choose a file to open. Resolves to its path, or to undefined if the dialog is cancelled. */
export async function chooseFile(filters: FileFilter[]): Promise<string | undefined> {
  const properties: ['openFile'] = ['openFile'];
  const { filePaths } = await openOverWindow(dialog.showOpenDialog, { filters, properties });
  return filePaths[0];
}

/** Lets the player choose where to save a file. Resolves to the path, or to undefined if the dialog is cancelled. */
export async function chooseSavePath(filters: FileFilter[]): Promise<string | undefined> {
  const properties: ['showOverwriteConfirmation'] = ['showOverwriteConfirmation'];
  const { canceled, filePath } = await openOverWindow(dialog.showSaveDialog, { filters, properties });
  return canceled ? undefined : filePath;
}
