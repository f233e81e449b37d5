import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const { platform, env } = process;
/** Whether a window could be seen. */
export const hasDisplay = platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);

/**
 * On Windows no search path leads to any, and every PC has the second. Looked up at once: the bench gives the program
 * another LOCALAPPDATA.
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

/** The system's Chromium: the one that CHROMIUM names, else the first where this system has its programs. */
export function findChromium(): string | undefined {
  if (env.CHROMIUM) return env.CHROMIUM;
  return names.flatMap((name) => folders.map((folder = '') => join(folder, name))).find(isProgram);
}

/** Nothing of the browser's own may show up in the window or on the network. */
export const quietFlags = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-features=Translate',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  // Chromium has no sandbox for the system's administrator; without the second flag it says so in every window.
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
];
