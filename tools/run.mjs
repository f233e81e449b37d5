// @ts-check
// Runs `tools/commands/NAME.ts` for `npm run NAME`, after it has installed missing packages.
// It's plain JavaScript, because the package that runs TypeScript may not be installed yet.
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const [command = '', ...args] = process.argv.slice(2);

/** @param {string} file */
const readPackages = (file) => Object.entries(JSON.parse(readFileSync(`${root}/${file}`, 'utf8')).packages);

/**
 * Whether the installed packages are those of package-lock.json. npm lists what it has installed in a second lock file,
 * which is missing after an interrupted install.
 */
function isInstalled() {
  try {
    const installed = new Map(readPackages('node_modules/.package-lock.json'));
    return readPackages('package-lock.json').every(([path, { version, optional }]) => {
      const isProjectItself = path === '';
      const installedPackage = installed.get(path);
      return isProjectItself || (installedPackage ? installedPackage.version === version : optional === true);
    });
  } catch {
    return false;
  }
}

/** Installs all packages, or ends the process if that fails. */
function install() {
  console.error('Installing packages …');
  const { status, stdout, stderr } = spawnSync('npm ci', { cwd: root, shell: true, encoding: 'utf8' });
  if (status === 0) return;
  console.error(`${stdout}${stderr}\nThe packages could not be installed.`);
  process.exit(status ?? 130);
}

const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node 20.19 or newer is needed; this is ${process.versions.node}.`);
  process.exit(1);
}
if (!isInstalled()) install();
process.chdir(root);

const { register } = await import('tsx/esm/api');
register();
const { default: run } = await import(`./commands/${command}.ts`);
process.exitCode = await run(args);
