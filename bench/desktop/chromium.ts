import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const { platform, env } = process;
/** Whether this machine can show windows. */
export const hasDisplay = platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);

/**
 * On Windows, browsers aren't on the search path, but every PC has Edge. The folders are read when this module loads,
 * as the bench later changes LOCALAPPDATA for the program.
 */
const [names, folders] =
  platform === 'win32'
    ? [
        ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'],
        [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA],
      ]
    : [['chromium', 'chromium-browser', 'google-chrome'], (env.PATH ?? '').split(delimiter)];

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The path of the system's Chromium: the environment variable CHROMIUM, or the first browser in the usual folders. */
export function findChromium(): string | undefined {
  if (env.CHROMIUM) return env.CHROMIUM;
  return names.flatMap((name) => folders.map((folder = '') => join(folder, name))).find(isProgram);
}

/** Command line flags that keep the browser's own dialogs out of the window, and its own requests off the network. */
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
