import { Console } from 'node:console';
import { mkdirSync, mkdtempSync, readFileSync } from 'node:fs';
import { register } from 'node:module';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { readArguments, usage, type Arguments } from './arguments.ts';
import { desktopRoutes } from './control/desktop-routes.ts';
import { startControl } from './control/server.ts';
import { plugIn, routes } from './controllers/index.ts';
import { app } from './desktop/app.ts';
import { findChromium, hasDisplay } from './desktop/chromium.ts';
import { pageServer } from './desktop/page-server.ts';
import { system } from './desktop/system.ts';
import { driveRoutes } from './firmware/routes.ts';
import { bringBack, killRoute } from './kill.ts';
import { removeFolder } from './remove-folder.ts';
import { startLogService } from './services/log-service.ts';
import { startReleaseHost } from './services/release-host.ts';
import { serviceRoutes } from './services/routes.ts';
import { standIns } from './stand-ins.ts';
import { standInForPrograms } from './started-programs.ts';

const inBench = (folder: string): string => fileURLToPath(new URL(folder, import.meta.url));

/** Controllers that exist are plugged in at once; the program finds them when it starts. */
function followArguments(): Arguments {
  try {
    const read = readArguments(process.argv.slice(2));
    for (const model of read.controllers) plugIn({ model, isPlain: read.isPlain });
    return read;
  } catch (error) {
    console.error(`${(error as Error).message}\n${usage}`);
    process.exit(2);
  }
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

const { isHeadless, hasBrowser, userData, locale, isNative, program = inBench('../app') } = followArguments();
system.manifest = JSON.parse(readFileSync(resolve(program, 'package.json'), 'utf8'));
system.resources = inBench('resources');
Object.assign(process, { resourcesPath: system.resources });
system.userData = userData ? resolve(userData) : mkdtempSync(join(tmpdir(), 'velkora-bench-'));
mkdirSync(system.userData, { recursive: true });
bringBack();
// For what the program downloads.
for (const name of ['XDG_CACHE_HOME', 'LOCALAPPDATA']) process.env[name] = system.userData;
standInForPrograms();
system.locale = locale ?? new Intl.Locale(Intl.DateTimeFormat().resolvedOptions().locale).baseName;
system.hasBrowser = (hasBrowser || (!isHeadless && hasDisplay)) && findChromium() !== undefined;
// Standard output is for the line that tells where the program is.
globalThis.console = new Console(process.stderr);

await Promise.all([pageServer.start(), startReleaseHost(), startLogService()]);
const control = await startControl([
  killRoute,
  ...desktopRoutes,
  ...routes,
  ...driveRoutes,
  ...serviceRoutes,
]);
pageServer.once('shown', () => {
  const page = pageServer.address;
  const isForReader = !isHeadless && !system.hasBrowser;
  process.stdout.write(
    isForReader ? `Open ${page} in a browser.\n` : `${JSON.stringify({ page, control })}\n`,
  );
});
endOnSignals();

const addressOf = (module: string): string => new URL(`${module}.js`, import.meta.url).href;
register(addressOf('resolve'), {
  data: {
    ...Object.fromEntries(Object.keys(standIns).map((name) => [name, addressOf(name)])),
    ...(isNative && (await import('./windows/index.ts')).packages),
  },
});
await import(pathToFileURL(resolve(program, 'main.js')).href);
// After the program's own last steps, which may still write.
if (!userData) process.on('exit', () => removeFolder(system.userData));
app.start();
