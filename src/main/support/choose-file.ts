import { BrowserWindow, dialog, type FileFilter } from 'electron';

/** Without a window of its own, the system's dialog could open behind the program's, which would also go on meanwhile. */
function askOverWindow<Options, Answer>(
  ask: (options: Options) => Promise<Answer>,
  options: Options,
): Promise<Answer> {
  const [window] = BrowserWindow.getAllWindows();
  return Reflect.apply(ask, dialog, window ? [window, options] : [options]) as Promise<Answer>;
}

/** Nothing when the player picks none. */
export async function chooseFile(filters: FileFilter[]): Promise<string | undefined> {
  const properties: ['openFile'] = ['openFile'];
  const { filePaths } = await askOverWindow(dialog.showOpenDialog, { filters, properties });
  return filePaths[0];
}

/** For a new file. */
export async function chooseTarget(filters: FileFilter[]): Promise<string | undefined> {
  const properties: ['showOverwriteConfirmation'] = ['showOverwriteConfirmation'];
  const { canceled, filePath } = await askOverWindow(dialog.showSaveDialog, { filters, properties });
  return canceled ? undefined : filePath;
}
