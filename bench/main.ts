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
import { killRoute, reconnectAfterKill } from './kill.ts';
import { removeFolder } from './remove-folder.ts';
import { startLogService } from './services/log-service.ts';
import { startReleaseHost } from './services/release-host.ts';
import { serviceRoutes } from './services/routes.ts';
import { standIns } from './stand-ins.ts';
import { replaceStartedPrograms } from './started-programs.ts';

const benchPath = (folder: string): string => fileURLToPath(new URL(folder, import.meta.url));

/** Reads the command line, and plugs in the controllers that it names. Ends the process if it's wrong. */
function applyArguments(): Arguments {
  try {
    const options = readArguments(process.argv.slice(2));
    for (const model of options.controllers) plugIn({ model, isPlain: options.isPlain });
    return options;
  } catch (error) {
    console.error(`${(error as Error).message}\n${usage}`);
    process.exit(2);
  }
}

/**
 * The first signal closes the program as its window's close button does, so it can still finish its work. The second
 * one ends it at once.
 */
function endOnSignals(): void {
  let isQuitting = false;
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => {
      if (isQuitting) process.exit(130);
      isQuitting = true;
      app.quit();
    });
  }
}

const {
  isHeadless,
  hasBrowser,
  userData,
  locale,
  isNative,
  program = benchPath('../app'),
} = applyArguments();
system.manifest = JSON.parse(readFileSync(resolve(program, 'package.json'), 'utf8'));
system.resources = benchPath('resources');
Object.assign(process, { resourcesPath: system.resources });
system.userData = userData ? resolve(userData) : mkdtempSync(join(tmpdir(), 'velkora-bench-'));
mkdirSync(system.userData, { recursive: true });
reconnectAfterKill();
// The program's updater downloads to this folder.
for (const name of ['XDG_CACHE_HOME', 'LOCALAPPDATA']) process.env[name] = system.userData;
replaceStartedPrograms();
system.locale = locale ?? new Intl.Locale(Intl.DateTimeFormat().resolvedOptions().locale).baseName;
system.hasBrowser = (hasBrowser || (!isHeadless && hasDisplay)) && findChromium() !== undefined;
// Standard output is reserved for the line with the addresses.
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
  const isReadByPerson = !isHeadless && !system.hasBrowser;
  process.stdout.write(
    isReadByPerson ? `Open ${page} in a browser.\n` : `${JSON.stringify({ page, control })}\n`,
  );
});
endOnSignals();

const moduleUrl = (module: string): string => new URL(`${module}.js`, import.meta.url).href;
register(moduleUrl('resolve'), {
  data: {
    ...Object.fromEntries(Object.keys(standIns).map((name) => [name, moduleUrl(name)])),
    ...(isNative && (await import('./windows/index.ts')).packages),
  },
});
await import(pathToFileURL(resolve(program, 'main.js')).href);
// Registered after the program's own exit handlers, which may still write files.
if (!userData) process.on('exit', () => removeFolder(system.userData));
app.start();
