import { Console } from 'node:console';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { readArguments, usage, type Arguments } from './arguments.ts';
import { desktopRoutes } from './control/desktop-routes.ts';
import { startControl } from './control/server.ts';
import { plugIn, routes } from './controllers/index.ts';
import { app } from './desktop/app.ts';
import { findChromium } from './desktop/chromium.ts';
import { pageServer } from './desktop/page-server.ts';
import { setup } from './desktop/setup.ts';

/** Controllers that exist are plugged in at once; the program finds them when it starts. */
function followArguments(): Arguments {
  try {
    const read = readArguments(process.argv.slice(2));
    for (const model of read.controllers) plugIn({ model });
    return read;
  } catch (error) {
    console.error(`${(error as Error).message}\n${usage}`);
    process.exit(2);
  }
}

function hasDisplay(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY);
}

/** The first signal is the user's wish to end the program, which it may take its time for; the next is an order. */
function endOnSignals(): void {
  let isAsked = false;
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => {
      if (isAsked) process.exit(130);
      isAsked = true;
      app.quit();
    });
  }
}

const { isHeadless, userData, locale } = followArguments();
setup.userData = userData ? resolve(userData) : mkdtempSync(join(tmpdir(), 'velkora-bench-'));
mkdirSync(setup.userData, { recursive: true });
setup.locale = locale ?? new Intl.Locale(Intl.DateTimeFormat().resolvedOptions().locale).baseName;
setup.hasDisplay = !isHeadless && hasDisplay() && findChromium() !== undefined;
// Standard output is for the line that tells where the program is.
globalThis.console = new Console(process.stderr);

await pageServer.start();
const control = await startControl([...desktopRoutes, ...routes]);
pageServer.once('shown', () => {
  const page = pageServer.address;
  const isForReader = !isHeadless && !setup.hasDisplay;
  process.stdout.write(
    isForReader ? `Open ${page} in a browser.\n` : `${JSON.stringify({ page, control })}\n`,
  );
});
endOnSignals();
await import('../src/main/index.ts');
// After the program's own last steps, which may still write.
if (!userData)
  process.on('exit', () => rmSync(setup.userData, { recursive: true, force: true, maxRetries: 5 }));
app.start();
