// @ts-check
// Runs `tools/commands/NAME.ts` for `npm run NAME`. Plain JavaScript, as it also installs the packages for TypeScript.
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const [command = '', ...args] = process.argv.slice(2);

/** @param {string} lockFile */
const readPackages = (lockFile) =>
  Object.entries(JSON.parse(readFileSync(`${root}/${lockFile}`, 'utf8')).packages);

/**
 * True if all packages of the project are installed. npm lists those that it has installed in a second lock file, which
 * is missing after an interrupted install.
 */
function isInstalled() {
  try {
    const installedPackages = new Map(readPackages('node_modules/.package-lock.json'));
    return readPackages('package-lock.json').every(([path, { version, optional }]) => {
      const isProjectItself = path === '';
      if (isProjectItself) return true;
      const installed = installedPackages.get(path);
      // npm leaves out optional packages for other systems.
      return installed ? installed.version === version : optional === true;
    });
  } catch {
    // A lock file is missing or damaged.
    return false;
  }
}

function install() {
  console.error('Installing packages …');
  const { status, stdout, stderr } = spawnSync('npm ci', { cwd: root, shell: true, encoding: 'utf8' });
  if (status === 0) return;
  console.error(`${stdout}${stderr}\nThe packages could not be installed.`);
  process.exit(status ?? 130); // 130 stands for Ctrl+C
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
