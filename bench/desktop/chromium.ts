import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const { platform, env } = process;
/** Whether a window could be seen. */
export const hasDisplay = platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);

const names = ['chromium', 'chromium-browser', 'google-chrome'];

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** The system's Chromium: the one that CHROMIUM names, else the first on the search path. */
export function findChromium(): string | undefined {
  if (env.CHROMIUM) return env.CHROMIUM;
  const folders = (env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram);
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
