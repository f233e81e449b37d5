import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const { platform, env } = process;
/** Whether this machine can show windows. */
export const hasDisplay = platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);

/**
 * The names of browsers, and the folders in which they can be. On Windows, they aren't on the search path, but every PC
 * has Edge. The bench later changes LOCALAPPDATA for the program, so it must be read now.
 */
const [fileNames, folders] =
  platform === 'win32'
    ? [
        ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'],
        [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA],
      ]
    : [['chromium', 'chromium-browser', 'google-chrome'], (env.PATH ?? '').split(delimiter)];

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** Returns the path in the environment variable CHROMIUM, or the first browser in the usual folders. */
export function findChromium(): string | undefined {
  if (env.CHROMIUM) return env.CHROMIUM;
  const possiblePaths = fileNames.flatMap((name) => folders.map((folder = '') => join(folder, name)));
  return possiblePaths.find(isExecutable);
}

/** These flags keep the browser's own dialogs out of the window, and its own requests off the network. */
export const quietFlags = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-features=Translate',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  // Chromium's sandbox doesn't work for root. Without `--test-type`, each window would warn that it is off.
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
];
