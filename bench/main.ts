import { Console } from 'node:console';
import { mkdirSync, mkdtempSync, readFileSync } from 'node:fs';
import { register } from 'node:module';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { readArguments, usage, type Arguments } from './arguments.ts';
import { desktopRoutes } from './control/desktop-routes.ts';
import { startControl } from './control/server.ts';
import { controllerRoutes, plugIn } from './controllers/index.ts';
import { app } from './desktop/app.ts';
import { findChromium, hasDisplay } from './desktop/chromium.ts';
import { pageServer } from './desktop/page-server.ts';
import { system } from './desktop/system.ts';
import { driveRoutes } from './firmware/routes.ts';
import { killRoute, reconnectControllersAfterKill } from './kill.ts';
import { removeFolder } from './remove-folder.ts';
import { startLogService } from './services/log-service.ts';
import { startReleaseHost } from './services/release-host.ts';
import { serviceRoutes } from './services/routes.ts';
import { standIns } from './stand-ins.ts';
import { simulateStartedPrograms } from './started-programs.ts';

/** Returns the absolute path of a folder. `folder` is relative to the built bench. */
const benchPath = (folder: string): string => fileURLToPath(new URL(folder, import.meta.url));

/** Reads the command line, and plugs in its controllers. After a wrong option or model, prints the usage and exits. */
function applyCommandLine(): Arguments {
  try {
    const options = readArguments(process.argv.slice(2));
    for (const model of options.controllers) plugIn({ model, isPlain: options.isPlain });
    return options;
  } catch (error) {
    console.error(`${(error as Error).message}\n${usage}`);
    process.exit(2);
  }
}

const INTERRUPTED_EXIT_CODE = 130;

/** Ctrl+C or SIGTERM makes the program quit, as if the user had asked for it. The second one ends it at once. */
function quitOnSignals(): void {
  let isQuitting = false;
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => {
      if (isQuitting) process.exit(INTERRUPTED_EXIT_CODE);
      isQuitting = true;
      app.quit();
    });
  }
}

// The program is imported at the end. Everything that it finds or replaces must be ready by then.
const {
  isHeadless,
  alwaysOpensBrowser,
  userData,
  locale,
  usesNativePackages,
  program = benchPath('../app'),
} = applyCommandLine();
system.manifest = JSON.parse(readFileSync(resolve(program, 'package.json'), 'utf8'));
system.resources = benchPath('resources');
Object.assign(process, { resourcesPath: system.resources });
system.userData = userData ? resolve(userData) : mkdtempSync(join(tmpdir(), 'velkora-bench-'));
mkdirSync(system.userData, { recursive: true });
// If the previous bench was killed, the user data folder has the controllers that were connected to it.
reconnectControllersAfterKill();
// The program's updater downloads to the folder in XDG_CACHE_HOME on Linux, and in LOCALAPPDATA on Windows.
for (const name of ['XDG_CACHE_HOME', 'LOCALAPPDATA']) process.env[name] = system.userData;
// Replaces PowerShell and the downloaded installer, which the program would start.
simulateStartedPrograms();
const systemLocale = Intl.DateTimeFormat().resolvedOptions().locale;
// `baseName` leaves out the locale's extensions, such as its calendar.
system.locale = locale ?? new Intl.Locale(systemLocale).baseName;
const mustOpenBrowser = alwaysOpensBrowser || (!isHeadless && hasDisplay);
system.hasBrowser = mustOpenBrowser && findChromium() !== undefined;
// Logs go to standard error, as standard output only gets the line with the bench's addresses.
globalThis.console = new Console(process.stderr);

await Promise.all([pageServer.start(), startReleaseHost(), startLogService()]);
const control = await startControl([
  killRoute,
  ...desktopRoutes,
  ...controllerRoutes,
  ...driveRoutes,
  ...serviceRoutes,
]);
pageServer.once('serving', () => {
  const page = pageServer.address;
  // Tests read the addresses as JSON.
  const mustUserOpenPage = !isHeadless && !system.hasBrowser;
  process.stdout.write(
    mustUserOpenPage ? `Open ${page} in a browser.\n` : `${JSON.stringify({ page, control })}\n`,
  );
});
quitOnSignals();

const moduleUrl = (module: string): string => new URL(`${module}.js`, import.meta.url).href;
const standInUrls = Object.fromEntries(Object.keys(standIns).map((name) => [name, moduleUrl(name)]));
const nativePackageUrls = usesNativePackages ? (await import('./windows/index.ts')).nativePackageUrls : {};
// From now on, `resolve.ts` replaces packages such as `electron` in the program's imports.
register(moduleUrl('resolve'), { data: { ...standInUrls, ...nativePackageUrls } });
await import(pathToFileURL(resolve(program, 'main.js')).href);
// Deletes a temporary data folder last, as the program's own exit handlers may still write to it.
if (!userData) process.on('exit', () => removeFolder(system.userData));
app.start();
