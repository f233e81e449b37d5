import { statSync } from 'node:fs';
import { extname } from 'node:path';
import type {
  Dialog,
  FileFilter,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron';
import { demandReady } from './app.ts';
import type { Answer } from './page/messages.ts';
import { ask } from './questions.ts';

const describe = (filters: FileFilter[] = []): string =>
  filters
    .map(({ name, extensions }) => `${name} (${extensions.map((end) => `.${end}`).join(', ')})`)
    .join('\n');

/** The second button of a file dialog cancels it, and so does closing it. */
const chosenPaths = ({ button = 0, paths = [] }: Answer): string[] => (button === 0 ? paths : []);

function findFault(paths: string[], properties: OpenDialogOptions['properties'] = []): string {
  if (paths.length > 1 && !properties.includes('multiSelections')) return 'Only one can be chosen.';
  for (const path of paths) {
    const found = statSync(path, { throwIfNoEntry: false });
    if (!found) return `${path} does not exist.`;
    if (found.isDirectory() !== properties.includes('openDirectory')) return `${path} cannot be chosen here.`;
  }
  return '';
}

async function showMessageBox(first: unknown, second?: unknown): Promise<MessageBoxReturnValue> {
  demandReady('A dialog');
  const {
    title,
    message,
    detail,
    buttons = [],
    defaultId,
    checkboxLabel,
    checkboxChecked,
    cancelId,
  } = (second ?? first) as MessageBoxOptions;
  const labels = buttons.length > 0 ? buttons : ['OK'];
  const { button, isChecked = false } = await ask({
    title,
    message,
    detail,
    buttons: labels,
    defaultButton: defaultId ?? 0,
    checkbox: checkboxLabel ? { label: checkboxLabel, isChecked: checkboxChecked ?? false } : undefined,
  });
  const cancel =
    cancelId ??
    Math.max(
      labels.findIndex((label) => /^(cancel|no)$/i.test(label)),
      0,
    );
  return { response: button ?? cancel, checkboxChecked: isChecked };
}

async function showOpenDialog(first: unknown, second?: unknown): Promise<OpenDialogReturnValue> {
  demandReady('A dialog');
  const options = (second ?? first) as OpenDialogOptions;
  const { title = 'Open', defaultPath = '', buttonLabel = 'Open', filters, properties = [] } = options;
  const answer = await ask(
    {
      title,
      message: options.message,
      detail: describe(filters),
      buttons: [buttonLabel, 'Cancel'],
      path: { value: defaultPath, isMultiple: properties.includes('multiSelections') },
    },
    (answer) => findFault(chosenPaths(answer), properties),
  );
  const filePaths = chosenPaths(answer);
  return { canceled: filePaths.length === 0, filePaths };
}

async function showSaveDialog(first: unknown, second?: unknown): Promise<SaveDialogReturnValue> {
  demandReady('A dialog');
  const options = (second ?? first) as SaveDialogOptions;
  const { title = 'Save', defaultPath = '', buttonLabel = 'Save', filters = [] } = options;
  const answer = await ask({
    title,
    message: options.message,
    detail: describe(filters),
    buttons: [buttonLabel, 'Cancel'],
    path: { value: defaultPath, isMultiple: false },
  });
  const [path = ''] = chosenPaths(answer);
  const usualEnd = filters[0]?.extensions[0] ?? '*';
  const filePath = path && !extname(path) && usualEnd !== '*' ? `${path}.${usualEnd}` : path;
  return { canceled: filePath === '', filePath };
}

type Provided = 'showErrorBox' | 'showMessageBox' | 'showOpenDialog' | 'showSaveDialog';

export const dialog: Pick<Dialog, Provided> = {
  showErrorBox(title, content) {
    console.error(`${title}\n${content}`);
    void ask({ title, message: content });
  },
  showMessageBox,
  showOpenDialog,
  showSaveDialog,
};
